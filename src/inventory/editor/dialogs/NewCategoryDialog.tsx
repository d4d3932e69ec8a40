/*
 * Asks for the name of a new category by giving NewNameDialog fixed texts and its own back layer.
 * Creating, waiting and closing are left to that dialog.
 */
import type { ProductFormTexts } from "../form/formTexts";
import { NewNameDialog } from "./NewNameDialog";

interface NewCategoryDialogProps {
  texts: ProductFormTexts["newCategory"];
  /**
   * Resolving to false keeps the dialog open with the typed name.
   */
  create: (name: string) => Promise<boolean>;
  onClose: () => void;
}

export function NewCategoryDialog({ texts, ...dialog }: NewCategoryDialogProps) {
  return (
    <NewNameDialog
      {...dialog}
      title={texts.title}
      backLayerId="inventory:product-edit:category-create"
      label="Nombre de la categoria"
      example={texts.example}
    />
  );
}
