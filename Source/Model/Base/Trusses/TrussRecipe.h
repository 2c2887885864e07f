#pragma once

#include "Model/Base/Trusses/TrussShape.h"

#include <array>

namespace Model::Base {

/// How a corner of a truss is put together, read by the compiler from a notation that fits on a few lines. Points are
/// written as kind.slot: TrussCorner.cpp says where those lie.
///
///     Connections  N 0.0|0.4            another truss joins to the north, midway between the points
///     Chords       1.1-3.2 <0,-45> 01   a tube whose ends are cut at these angles and where 0 draws the end's rim
///                  1.1-3.2 r90          a tube that is turned about its axis
///     Braces       9.0-9.1
///     Frames       N: 1.1 1.0 1.4 1.5   the end of the north arm
struct TrussRecipe {
    struct Point {
        uint8_t kind = 0, slot = 0;
    };
    struct Connection {
        TrussShape::Arm arm;
        Point a, b;
    };
    struct Tube {
        Point start, end;
        int8_t startCut = 0, endCut = 0, roll = 0;
        bool startJoined = true, endJoined = true;
    };
    struct Frame {
        TrussShape::Arm arm;
        Point corners[4];
    };
    template<class T, uint32_t Capacity>
    struct List {
        std::array<T, Capacity> items{};
        uint32_t count = 0;
        constexpr const T* begin() const { return items.data(); }
        constexpr const T* end() const { return items.data() + count; }
    };

    consteval TrussRecipe(TrussShape::Types cornerType, std::string_view connectionTexts, std::string_view chordTexts,
                          std::string_view braceTexts, std::string_view frameTexts = {})
        : type(cornerType) {
        Read(connections, connectionTexts);
        Read(chords, chordTexts);
        Read(braces, braceTexts);
        Read(frames, frameTexts);
    }

    TrussShape::Types type;
    List<Connection, 6> connections;
    List<Tube, 12> chords;
    List<Tube, 27> braces;
    List<Frame, 6> frames;

  private:
    /// Not for the compiler: a text that it can't read doesn't build.
    static void Refuse() {}

    class Reader {
      public:
        constexpr explicit Reader(std::string_view text)
            : text_(text) {}
        constexpr bool IsAtEnd() const { return text_.empty(); }

        constexpr bool Take(char letter) {
            while (text_.starts_with(' ')) text_.remove_prefix(1);
            if (!text_.starts_with(letter)) return false;
            text_.remove_prefix(1);
            return true;
        }
        constexpr void Expect(char letter) {
            if (!Take(letter)) Refuse();
        }
        constexpr int Number() {
            const bool isNegative = Take('-');
            if (!IsDigit()) Refuse();
            int number = 0;
            while (IsDigit()) number = 10 * number + Digit();
            return isNegative ? -number : number;
        }
        constexpr void Read(Point& point) {
            point.kind = uint8_t(Number());
            Expect('.');
            point.slot = uint8_t(Number());
            if (point.kind > 21 || point.slot > 23) Refuse();
        }
        constexpr void Read(TrussShape::Arm& arm) {
            Take(' ');
            arm = TrussType::ParseArm(text_.front());
            if (arm > TrussShape::Up) Refuse();
            text_.remove_prefix(1);
        }
        constexpr void Read(Connection& connection) {
            Read(connection.arm);
            Read(connection.a);
            Expect('|');
            Read(connection.b);
        }
        constexpr void Read(Tube& tube) {
            Read(tube.start);
            Expect('-');
            Read(tube.end);
            if (Take('<')) {
                tube.startCut = int8_t(Number());
                Expect(',');
                tube.endCut = int8_t(Number());
                Expect('>');
            }
            if (Take('r')) tube.roll = int8_t(Number());
            Take(' ');
            if (IsDigit()) {
                tube.startJoined = Digit();
                tube.endJoined = Digit();
            }
        }
        constexpr void Read(Frame& frame) {
            Read(frame.arm);
            Expect(':');
            for (Point& corner : frame.corners) Read(corner);
        }

      private:
        constexpr bool IsDigit() const { return !text_.empty() && text_[0] >= '0' && text_[0] <= '9'; }
        constexpr int Digit() {
            const int digit = text_[0] - '0';
            text_.remove_prefix(1);
            return digit;
        }
        std::string_view text_;
    };

    template<class T, uint32_t Capacity>
    static constexpr void Read(List<T, Capacity>& list, std::string_view texts) {
        Reader reader(texts);
        while (!reader.IsAtEnd()) {
            if (list.count) reader.Expect(';');
            reader.Read(list.items[list.count++]);
        }
    }
};

} // namespace Model::Base
