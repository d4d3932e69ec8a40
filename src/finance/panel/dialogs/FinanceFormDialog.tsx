import type { ComponentProps } from "react";
import { useClickGuard } from "../../../ui/controls/useClickGuard";
import { FormDialog } from "../../../ui/modal/FormDialog";

interface FinanceFormDialogProps extends Omit<ComponentProps<typeof FormDialog>, "onSubmit" | "isSaving"> {
  /** Closes the dialog where it succeeds, and tells why where it doesn't. */
  save: () => Promise<void>;
}

/** Money is written once: until it is, neither another tap nor "back" reaches the form. */
export function FinanceFormDialog({ save, onClose, ...dialog }: FinanceFormDialogProps) {
  const { pending, handleClick: submit } = useClickGuard(save);
  return (
    <FormDialog
      maxWidth="sm:max-w-md"
      {...dialog}
      isSaving={pending}
      onSubmit={() => submit(undefined)}
      onClose={() => !pending && onClose()}
    />
  );
}
