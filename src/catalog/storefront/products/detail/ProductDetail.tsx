import { EditorialDetail } from "./EditorialDetail";
import { ModalDetail } from "./ModalDetail";
import type { OpenDetailProps } from "./openDetail";

/** One product of a store's catalog, as the store's style has it. */
export default function ProductDetail(props: OpenDetailProps) {
  return props.editorialMode ? <EditorialDetail {...props} /> : <ModalDetail {...props} />;
}
