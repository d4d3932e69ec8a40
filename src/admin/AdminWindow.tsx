import type { ReactNode } from "react";
import { QuorviModal } from "../ui/modal/QuorviModal";

interface AdminWindowFrameProps {
  id: string;
  title: string;
  onClose: () => void;
  /** The order in which "back" closes windows. It is higher for a window that can open over the others. */
  backLayerPriority?: number;
  children: ReactNode;
}

/** The window in which a section of the administration opens. */
export function AdminWindow({ id, title, onClose, backLayerPriority = 900, children }: AdminWindowFrameProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={title}
      maxWidth="sm:max-w-4xl"
      mobileFull
      backLayerId={`admin:${id}`}
      backLayerPriority={backLayerPriority}
      bodyClassName="flex flex-col gap-6"
    >
      {children}
    </QuorviModal>
  );
}
