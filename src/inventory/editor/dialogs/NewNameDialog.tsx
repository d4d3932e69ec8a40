import { useState } from "react";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";

interface NewNameDialogProps {
  title: string;
  backLayerId: string;
  label: string;
  example: string;
  /** False, after saying why, when there is nothing new. */
  create: (name: string) => Promise<boolean>;
  onClose: () => void;
}

/** Makes what the product lacks without leaving its form. */
export function NewNameDialog({ title, backLayerId, label, example, create, onClose }: NewNameDialogProps) {
  const [name, setName] = useState("");
  const [isCreating, setIsCreating] = useState(false);
  const submit = async () => {
    if (isCreating) return;
    setIsCreating(true);
    const isCreated = await create(name).finally(() => setIsCreating(false));
    if (isCreated) onClose();
  };
  return (
    <FormDialog
      title={title}
      backLayerId={backLayerId}
      backLayerPriority={960}
      maxWidth="sm:max-w-md"
      submitLabel="Crear"
      isSaving={isCreating}
      onSubmit={submit}
      onClose={() => !isCreating && onClose()}
    >
      <QuorviTextField
        label={label}
        placeholder={example}
        autoFocus
        autoComplete="off"
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
    </FormDialog>
  );
}
