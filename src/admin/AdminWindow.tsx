import type { ReactNode } from "react";
import { QuorviModal } from "../ui/modal/QuorviModal";

interface AdminWindowFrameProps {
  id: string;
  title: string;
  onClose: () => void;
  children: ReactNode;
}

/** The window that a section of the administration opens in. */
export function AdminWindow({ id, title, onClose, children }: AdminWindowFrameProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={title}
      maxWidth="sm:max-w-4xl"
      mobileFull
      backLayerId={`admin:${id}`}
      backLayerPriority={900}
      bodyClassName="flex flex-col gap-6"
    >
      {children}
    </QuorviModal>
  );
}
