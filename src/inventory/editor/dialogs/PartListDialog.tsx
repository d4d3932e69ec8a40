import type { ReactNode } from "react";
import { QuorviModal } from "../../../ui/modal/QuorviModal";

interface PartListDialogProps {
  title: string;
  backLayerId: string;
  backLayerLabel: string;
  note: string;
  /** What is above the list, the list itself, and the button to go back. */
  children: ReactNode;
  onClose: () => void;
}

/**
 * Shows a list over the product's form. The list scrolls by itself, so that the button to add something stays within
 * reach. On a phone in landscape, the whole dialog scrolls.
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
