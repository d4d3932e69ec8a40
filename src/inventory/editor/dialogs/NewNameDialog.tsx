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
  /** Returns false, after telling the person why, if nothing was created. */
  create: (name: string) => Promise<boolean>;
  onClose: () => void;
}

/** Creates something that the product needs, such as a category, without leaving its form. */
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
      // This priority is higher than that of every dialog from which this one can be opened.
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
