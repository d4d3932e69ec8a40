import type { ComponentProps } from "react";
import { useClickGuard } from "../controls/useClickGuard";
import { FormDialog } from "./FormDialog";

interface SavingFormDialogProps extends Omit<ComponentProps<typeof FormDialog>, "onSubmit" | "isSaving"> {
  /** Closes the dialog where it succeeds, and tells why where it doesn't. */
  save: () => Promise<unknown>;
  /** What its button says meanwhile. */
  savingLabel?: string;
}

/** For what must be written once: until it is, neither another tap nor "back" reaches the form. */
export function SavingFormDialog({ save, savingLabel, submitLabel, onClose, ...dialog }: SavingFormDialogProps) {
  const { pending, handleClick: submit } = useClickGuard(save);
  return (
    <FormDialog
      maxWidth="sm:max-w-md"
      // What fills a phone takes long to fill in: a tap beside it on a large screen must not lose that.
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
