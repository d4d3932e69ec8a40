import { Plus, Trash2 } from "lucide-react";
import { useMemo } from "react";
import { generateShortId } from "../../../../core/rules/codes";
import type { InventoryProduct, ProductAttribute } from "../../../../goods/model/productRecord";
import { listAttributeFacets, MAX_PRODUCT_ATTRIBUTES } from "../../../../goods/model/productTaxonomy";
import { OptionPickerTextField } from "../../../../ui/controls/OptionPickerTextField";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";
import type { ProductFormTexts } from "../formTexts";

const FIELDS = ["attributesEnabled", "attributes"] as const;

interface AttributesSectionProps extends FieldProps<typeof FIELDS> {
  texts: ProductFormTexts["attributes"];
  inventory: readonly InventoryProduct[];
}

const createBlankRow = (): ProductAttribute => ({ id: generateShortId(), name: "", value: "" });

/** Edits the attributes. The rows stay when the switch is turned off, in case somebody turns it on again. */
export const AttributesSection = drawnFor(FIELDS, function AttributesSection(props: AttributesSectionProps) {
  const { form, change, texts, inventory } = props;
  const { attributes } = form;
  return (
    <FormOption
      label={texts.title}
      description={texts.description}
      isOn={form.attributesEnabled}
      onChange={(isOn) =>
        change({ attributesEnabled: isOn, attributes: isOn && !attributes.length ? [createBlankRow()] : attributes })
      }
    >
      <AttributeRows attributes={attributes} change={change} inventory={inventory} />
      <p className="text-muted text-small">
        {texts.note} Máximo {MAX_PRODUCT_ATTRIBUTES} atributos.
      </p>
    </FormOption>
  );
});

interface AttributeRowsProps {
  attributes: readonly ProductAttribute[];
  change: AttributesSectionProps["change"];
  inventory: readonly InventoryProduct[];
}

function AttributeRows({ attributes, change, inventory }: AttributeRowsProps) {
  const usedNames = useMemo(() => listAttributeFacets(inventory).map(({ name }) => name), [inventory]);
  const editRow = (id: string, fields: Partial<ProductAttribute>) =>
    change({ attributes: attributes.map((row) => (row.id === id ? { ...row, ...fields } : row)) });
  return (
    <>
      {attributes.map((row, index) => (
        <div key={row.id} className="grid grid-cols-[1fr_auto] gap-x-2 gap-y-2 sm:grid-cols-[1fr_1fr_auto]">
          <OptionPickerTextField
            placeholder="Atributo"
            ariaLabel={`Nombre del atributo ${index + 1}`}
            modalTitle="Atributos disponibles"
            maxLength={60}
            options={usedNames}
            value={row.name}
            onChange={({ target }) => editRow(row.id, { name: target.value })}
          />
          <QuorviTextField
            className="order-last sm:order-none"
            placeholder="Valor"
            aria-label={`Valor del atributo ${index + 1}`}
            maxLength={180}
            value={row.value}
            onChange={({ target }) => editRow(row.id, { value: target.value })}
          />
          <button
            type="button"
            title="Eliminar atributo"
            aria-label={`Eliminar atributo ${index + 1}`}
            onClick={() => change({ attributes: attributes.filter(({ id }) => id !== row.id) })}
            className="-mr-2 grid size-11 shrink-0 place-items-center rounded-control text-muted hover:text-bad"
          >
            <Trash2 size={18} aria-hidden />
          </button>
        </div>
      ))}
      {attributes.length < MAX_PRODUCT_ATTRIBUTES && (
        <QuorviSecondaryButton icon={Plus} onClick={() => change({ attributes: [...attributes, createBlankRow()] })}>
          Agregar atributo
        </QuorviSecondaryButton>
      )}
    </>
  );
}
