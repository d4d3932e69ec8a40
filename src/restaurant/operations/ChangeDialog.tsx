import type { ReactNode } from "react";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { FormDialog } from "../../ui/modal/FormDialog";

interface ChangeDialogProps {
  /** The part of the id after "restaurant:operations:". */
  id: string;
  title: string;
  /** The window's name for "back", if it isn't the title. */
  label?: string;
  maxWidth?: string;
  submitLabel: string;
  cancelLabel?: string;
  canSubmit?: boolean;
  isDangerous?: boolean;
  /** The shell is changing this window's order. */
  isUpdating: boolean;
  /** `false` is a change that failed, and whoever asked for it has read why: what was typed stays. */
  onSubmit: () => unknown;
  onClose: () => void;
  children: ReactNode;
}

/** A window over the board that changes an order. It closes once that is done, and not before. */
export function ChangeDialog({ id, label, isUpdating, onSubmit, onClose, ...dialog }: ChangeDialogProps) {
  const change = async () => {
    const outcome = await onSubmit();
    if (outcome !== false) onClose();
  };
  const { pending, handleClick: submit } = useClickGuard(change, { blocked: isUpdating });
  const isBusy = pending || isUpdating;
  return (
    <FormDialog
      {...dialog}
      backLayerId={`restaurant:operations:${id}`}
      backLayerLabel={label ?? dialog.title}
      backLayerPriority={960}
      mobileFull
      allowTouchScroll
      isSaving={isBusy}
      hideCloseButton={isBusy}
      onSubmit={() => submit(undefined)}
      onClose={() => !isBusy && onClose()}
    />
  );
}
