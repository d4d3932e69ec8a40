import type { ComponentProps } from "react";
import { useClickGuard } from "../controls/useClickGuard";
import { FormDialog } from "./FormDialog";

interface SavingFormDialogProps extends Omit<ComponentProps<typeof FormDialog>, "onSubmit" | "isSaving"> {
  /** Closes the dialog where it succeeds, and tells why where it doesn't. */
  save: () => Promise<unknown>;
  /** The button's text while it saves. */
  savingLabel?: string;
}

/** A form that must be written only once. Until it is, neither another tap nor "back" reaches it. */
export function SavingFormDialog({ save, savingLabel, submitLabel, onClose, ...dialog }: SavingFormDialogProps) {
  const { pending, handleClick: submit } = useClickGuard(save);
  return (
    <FormDialog
      maxWidth="sm:max-w-md"
      // A form that fills a phone takes long to fill in, and a tap beside it on a large screen must not lose it.
      closeOnBackdrop={!dialog.mobileFull}
      {...dialog}
      submitLabel={(pending && savingLabel) || submitLabel}
      isSaving={pending}
      hideCloseButton={pending}
      onSubmit={() => submit(undefined)}
      onClose={() => !pending && onClose()}
    />
  );
}
