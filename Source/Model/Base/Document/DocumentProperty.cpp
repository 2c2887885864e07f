#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {

template class DocumentProperty<bool>;
template class DocumentProperty<float>;
template class DocumentProperty<int32_t>;
template class DocumentProperty<uint32_t>;
template class DocumentProperty<uint16_t>;
template class DocumentProperty<Core::Types::String>;

} // namespace Model::Base
