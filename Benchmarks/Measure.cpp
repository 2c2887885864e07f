#include "Benchmarks/Measure.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Entry {
    const char* name;
    Measure::Function work;
    Measure::Function reference = nullptr;
    double bound = 0;
    bool atMost = false;
};

std::vector<Entry>& Entries() {
    static std::vector<Entry> entries;
    return entries;
}

/// Why it failed, if it did. Releases of the library call it differently.
template<class Run>
const std::string& GetFailure(const Run& run) {
    if constexpr (requires { run.error_message; }) {
        return run.error_message;
    } else {
        return run.skip_message;
    }
}

/// Keeps the quickest repetition: whatever else the machine does only ever adds time.
class QuickestReporter final : public benchmark::BenchmarkReporter {
  public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            if (const std::string& failure = GetFailure(run); !failure.empty()) {
                std::printf("%s\n", failure.c_str());
            } else if (run.aggregate_name == "quickest") {
                (run.run_name.function_name == "work" ? work : reference) = run.GetAdjustedRealTime();
            }
        }
    }

    double work = 0; // ns, 0 when it failed
    double reference = 0;
};

void Register(const char* name, Measure::Function function) {
    auto quickest = [](const std::vector<double>& times) { return *std::ranges::min_element(times); };
    benchmark::RegisterBenchmark(name, function)->ComputeStatistics("quickest", quickest)->UseRealTime()->MinTime(0.02);
}

bool Run(const Entry& entry) {
    Register("work", entry.work);
    if (entry.reference) Register("reference", entry.reference);
    QuickestReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    if (!reporter.work || (entry.reference && !reporter.reference)) {
        std::printf("%s failed\n", entry.name);
        return false;
    }
    std::printf("%-32s %14.0f ns", entry.name, reporter.work);
    if (entry.reference) {
        double value = entry.atMost ? reporter.work / reporter.reference : reporter.reference / reporter.work;
        bool holds = entry.atMost ? value <= entry.bound : value >= entry.bound;
        std::printf(", reference %14.0f ns\nratio %s %.2f %s %g %s", reporter.reference, entry.name, value,
                    entry.atMost ? "at most" : "at least", entry.bound, holds ? "ok" : "short");
    }
    std::printf("\n");
    return true;
}

} // namespace

Measure Measure::AtMost(const char* name, double bound, Function work, Function reference) {
    Entries().push_back({name, work, reference, bound, true});
    return Measure();
}

Measure Measure::AtLeast(const char* name, double bound, Function work, Function reference) {
    Entries().push_back({name, work, reference, bound, false});
    return Measure();
}

Measure Measure::Time(const char* name, Function work) {
    Entries().push_back({name, work});
    return Measure();
}

/// Runs all measures, or those whose name contains the argument.
int main(int argc, char** argv) {
    // Work and reference take turns, so that a slow moment of the machine strikes both.
    const char* arguments[] = {argv[0], "--benchmark_repetitions=30", "--benchmark_enable_random_interleaving=true",
                               "--benchmark_report_aggregates_only=true"};
    int count = int(std::size(arguments));
    benchmark::Initialize(&count, const_cast<char**>(arguments));
    // A program that has run for a while gets memory from its own heap, not page by page from the kernel.
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, -1);

    bool succeeded = true;
    for (const Entry& entry : Entries()) {
        if (argc > 1 && !std::strstr(entry.name, argv[1])) continue;
        // A process for each: the heap and the threads that one leaves behind don't slow the next.
        std::fflush(stdout);
        pid_t child = fork();
        if (child == 0) {
            bool done = Run(entry);
            std::fflush(stdout);
            _exit(done ? 0 : 1);
        }
        int status = -1;
        waitpid(child, &status, 0);
        if (status != 0) succeeded = false;
    }
    return succeeded ? 0 : 1;
}
