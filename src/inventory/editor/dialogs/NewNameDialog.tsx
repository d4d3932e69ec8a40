import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";

interface NewNameDialogProps {
  title: string;
  backLayerId: string;
  label: string;
  example: string;
  initialName?: string;
  note?: string;
  submitLabel?: string;
  /** False, after saying why, when there is nothing new. */
  create: (name: string) => Promise<boolean>;
  onClose: () => void;
}

/** Makes what the product lacks without leaving its form. */
export function NewNameDialog(props: NewNameDialogProps) {
  const { title, backLayerId, label, example, initialName = "", note, submitLabel = "Crear", create, onClose } = props;
  const [name, setName] = useState(initialName);
  const [isCreating, setIsCreating] = useState(false);
  const submit = async () => {
    if (isCreating) return;
    setIsCreating(true);
    const isCreated = await create(name).finally(() => setIsCreating(false));
    if (isCreated) onClose();
  };
  return (
    <FormDialog
      tellsFaults
      title={title}
      backLayerId={backLayerId}
      // Above every dialog of the form that can open it.
      backLayerPriority={990}
      maxWidth="sm:max-w-md"
      submitLabel={submitLabel}
      isSaving={isCreating}
      onSubmit={submit}
      onClose={() => !isCreating && onClose()}
    >
      <QuorviTextField
        required
        label={label}
        placeholder={example}
        hint={note}
        autoFocus
        autoComplete="off"
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
    </FormDialog>
  );
}
