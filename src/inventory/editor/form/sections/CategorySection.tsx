import { ChevronDown, Plus } from "lucide-react";
import { useMemo, useState } from "react";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { listCategorySubcategories } from "../../../../goods/model/productTaxonomy";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { OptionPickerTextField } from "../../../../ui/controls/OptionPickerTextField";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { SelectOptionList } from "../../../../ui/controls/SelectOptionList";
import { SheetField } from "../../../../ui/controls/SheetField";
import { findSelectedOption, normalizeSelectOptions } from "../../../../ui/controls/selectOptions";
import { NewCategoryDialog } from "../../dialogs/NewCategoryDialog";
import type { SectionProps } from "../../editorState";
import { drawnFor, type FieldProps } from "../drawnFor";
import type { ProductFormTexts } from "../formTexts";

const NO_CATEGORY = "Sin categoria";

interface CategorySectionProps extends SectionProps {
  texts: ProductFormTexts;
  categories: readonly { id: string; name: string }[];
  /** The name of the product's category if the store doesn't have that one. */
  foreignName: string;
  createCategory?: (name: string) => Promise<boolean>;
}

export function CategorySection(props: CategorySectionProps) {
  const { form, change, texts, categories, foreignName, createCategory } = props;
  const [isCreating, setIsCreating] = useState(false);
  const options = normalizeSelectOptions([
    { value: "", label: NO_CATEGORY },
    ...categories.map(({ id, name }) => ({ value: id, label: name })),
  ]);
  const selected = findSelectedOption(options, form.categoryId);
  const choose = (categoryId: string) => {
    if (categoryId !== form.categoryId) change({ categoryId, subcategoryName: "" });
  };
  return (
    <LabelledField label="Categoria">
      <SheetField
        modalTitle="Categoria"
        placeholder={NO_CATEGORY}
        icon={ChevronDown}
        text={selected ? selected.value && selected.label : foreignName}
      >
        {(close) => (
          <div className="flex flex-col gap-4">
            <SelectOptionList
              options={options}
              selected={selected}
              wrapLabels
              onChoose={({ value }) => {
                choose(value);
                close();
              }}
            />
            {createCategory && (
              <QuorviSecondaryButton
                icon={Plus}
                onClick={() => {
                  close();
                  setIsCreating(true);
                }}
              >
                Crear categoria
              </QuorviSecondaryButton>
            )}
          </div>
        )}
      </SheetField>
      {createCategory && isCreating && (
        <NewCategoryDialog texts={texts.newCategory} create={createCategory} onClose={() => setIsCreating(false)} />
      )}
    </LabelledField>
  );
}

const SUBCATEGORY_FIELDS = ["categoryId", "subcategoryName"] as const;

interface SubcategorySectionProps extends FieldProps<typeof SUBCATEGORY_FIELDS> {
  texts: ProductFormTexts["subcategory"];
  inventory: readonly InventoryProduct[];
}

/** Edits the subcategory's name. Its id is made from the name when the product is saved. */
export const SubcategorySection = drawnFor(
  SUBCATEGORY_FIELDS,
  function SubcategorySection(props: SubcategorySectionProps) {
    const { form, change, texts, inventory } = props;
    const { categoryId } = form;
    const usedNames = useMemo(
      () => (categoryId ? listCategorySubcategories(inventory, categoryId).map(({ name }) => name) : []),
      [inventory, categoryId],
    );
    return (
      <LabelledField label="Subcategoria" hint={categoryId ? texts.note : undefined}>
        <OptionPickerTextField
          ariaLabel="Subcategoria"
          modalTitle="Subcategorias disponibles"
          maxLength={80}
          disabled={!categoryId}
          placeholder={categoryId ? texts.example : "Selecciona primero una categoria"}
          options={usedNames}
          value={form.subcategoryName}
          onChange={({ target }) => change({ subcategoryName: target.value })}
        />
      </LabelledField>
    );
  },
);
