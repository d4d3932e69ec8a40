import type { ReactNode } from "react";
import { QuorviModal } from "../../../ui/modal/QuorviModal";

interface PartListDialogProps {
  title: string;
  backLayerId: string;
  backLayerLabel: string;
  note: string;
  /** What stands above the list, the list, and the way back. */
  children: ReactNode;
  onClose: () => void;
}

/**
 * A list over the product's form. It scrolls by itself, so that what adds to it stays in reach; on a phone that lies on its
 * side all of it scrolls.
 */
export function PartListDialog({ note, children, ...dialog }: PartListDialogProps) {
  return (
    <QuorviModal
      {...dialog}
      isOpen
      backLayerPriority={950}
      maxWidth="sm:max-w-xl"
      mobileFull
      bodyClassName="flex flex-col gap-3"
    >
      <p className="text-muted text-small">{note}</p>
      {children}
    </QuorviModal>
  );
}
