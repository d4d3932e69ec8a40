import { EditorialDetail } from "./EditorialDetail";
import { ModalDetail } from "./ModalDetail";
import type { OpenDetailProps } from "./openDetail";

/** Shows one product of a store's catalog, in the style of that catalog. */
export default function ProductDetail(props: OpenDetailProps) {
  return props.editorialMode ? <EditorialDetail {...props} /> : <ModalDetail {...props} />;
}
