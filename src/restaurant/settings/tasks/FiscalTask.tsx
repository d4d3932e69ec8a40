/*
 * Draws the fiscal settings: the document issued, its provider, the suggested tip, the adviser's
 * confirmation and the tax categories. The stored record is read into a complete, typed form for
 * display, while edits are laid over the raw record. A row reports a patch of its category, the
 * list turns that into a new array, and the top component saves it as one field of the record. A
 * note below the main fields tells from the same reading whether documents can be sent.
 */
import { Plus } from "lucide-react";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { toFields } from "../../../core/rules/cloudValues";
import { ChoiceSetting, SettingsBlock } from "../../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import {
  addTaxCategory,
  FISCAL_DOCUMENTS,
  isFiscalReady,
  MOST_TAX_CATEGORIES,
  MOST_TIP_PERCENT,
  type RestaurantFiscalSettings,
  type RestaurantTaxCategory,
  readFiscalSettings,
  TAX_TYPES,
  type TaxType,
  validateFiscal,
} from "../fiscalSettings";
import type { RestaurantTaskProps } from "../hub/restaurantHub";

/**
 * Used both as the input's limit and to cut the value in the handlers, since maxLength restrains
 * typing but not a value set by script.
 */
const LONGEST_TEXT = 80;

/** Which document a restaurant issues for a charge, its taxes, and the tip that it suggests. */
export function FiscalTask({ hub: { restaurant, updateRestaurant } }: RestaurantTaskProps) {
  const fiscal = readFiscalSettings(restaurant.fiscal);
  // The patch is laid over the raw fields, not over the reading above, so stored keys that this
  // form does not know survive an edit. Values that the reading corrected are not written back
  // until their own field changes.
  const change = (patch: object) => updateRestaurant({ fiscal: { ...toFields(restaurant.fiscal), ...patch } });
  // The adviser's checkbox is the one control that changes two fields: validateFiscal gives the
  // flag together with its time. Ticking stores true and a date, unticking stores false and an
  // empty date, so a date never outlasts its confirmation.
  return (
    <>
      <SettingsBlock
        title="Cumplimiento fiscal y propina"
        text="Quorvi prepara y concilia el cobro; la emisión electrónica real depende del proveedor y modo habilitados. Las tarifas deben revisarse con el asesor tributario del restaurante."
      >
        <div className="quorvi-field-row grid gap-3 sm:grid-cols-2">
          <ChoiceSetting
            label="Documento"
            options={FISCAL_DOCUMENTS}
            value={fiscal.documentMode}
            onChange={(documentMode) => change({ documentMode })}
          />
          <BoundedNumberField
            label="Propina sugerida (%)"
            min={0}
            max={MOST_TIP_PERCENT}
            decimals={1}
            value={fiscal.suggestedTipPercent}
            onChange={(suggestedTipPercent) => change({ suggestedTipPercent })}
          />
          <QuorviTextField
            label="Proveedor fiscal"
            placeholder="Proveedor tecnológico autorizado"
            maxLength={LONGEST_TEXT}
            value={fiscal.provider}
            onChange={({ target }) => change({ provider: target.value.slice(0, LONGEST_TEXT) })}
          />
          <QuorviTextField
            label="Modo de operación"
            placeholder="Identificador configurado con el proveedor"
            maxLength={LONGEST_TEXT}
            value={fiscal.operationMode}
            onChange={({ target }) => change({ operationMode: target.value.slice(0, LONGEST_TEXT) })}
          />
        </div>
        <QuorviCheckbox
          label="Precios publicados incluyen impuestos"
          checked={fiscal.pricesIncludeTax}
          onChange={({ target }) => change({ pricesIncludeTax: target.checked })}
        />
        <QuorviCheckbox
          label="Configuración revisada con asesor tributario"
          checked={fiscal.advisorValidated}
          onChange={({ target }) => change(validateFiscal(target.checked, getCloudTime()))}
        />
        <ReadinessNote {...fiscal} />
      </SettingsBlock>
      <TaxCategories categories={fiscal.taxCategories} onChange={(taxCategories) => change({ taxCategories })} />
    </>
  );
}

/**
 * Takes the settings themselves as its props, so they can go straight to isFiscalReady. The status
 * role lets screen readers announce the text when an edit changes it.
 */
function ReadinessNote(fiscal: RestaurantFiscalSettings) {
  // A restaurant that issues no document lacks nothing, so the mode is tested first and an empty
  // provider raises no warning there.
  if (fiscal.documentMode !== "disabled" && !isFiscalReady(fiscal)) {
    return (
      <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
        Falta proveedor, modo de operación, categoría tributaria o confirmación de revisión tributaria. Quorvi no
        afirmará emisión DIAN mientras falten.
      </p>
    );
  }
  // Two cases get here: no document at all, or a document with everything in place. The mode alone
  // tells them apart.
  return (
    <p role="status" className="rounded-control bg-good-ground px-3 py-2 text-good">
      {fiscal.documentMode === "disabled"
        ? "El cobro se registra en Quorvi sin solicitar documento electrónico."
        : "Configuración lista para enviar documentos al adaptador del proveedor cuando esté conectado."}
    </p>
  );
}

interface TaxCategoriesProps {
  categories: readonly RestaurantTaxCategory[];
  /**
   * Receives the whole new list, not a single category, because the list is stored as one field.
   */
  onChange: (categories: readonly RestaurantTaxCategory[]) => void;
}

/**
 * Builds a new array for each edit and leaves the given one untouched, as React state needs. The
 * position comes from mapping this same list, so it is in range for both calls: removing position
 * 1 of three keeps the first and the third. Rows are keyed by id, so a removal does not hand one
 * row's input state to the next, which requires ids to be unique.
 */
function TaxCategories({ categories, onChange }: TaxCategoriesProps) {
  return (
    <SettingsBlock
      title="Categorías tributarias configurables"
      text="No se aplica una tarifa universal: define IVA, INC/impoconsumo o no gravado según corresponda."
    >
      {categories.length === 0 && (
        <p className="text-muted">
          Sin categorías fiscales. La liquidación quedará marcada como configuración requerida.
        </p>
      )}
      {categories.map((category, position) => (
        <TaxCategoryRow
          key={category.id}
          category={category}
          position={position}
          onChange={(patch) => onChange(categories.with(position, { ...category, ...patch }))}
          onRemove={() => onChange(categories.toSpliced(position, 1))}
        />
      ))}
      <QuorviSecondaryButton
        icon={Plus}
        disabled={categories.length >= MOST_TAX_CATEGORIES}
        onClick={() => onChange(addTaxCategory(categories))}
        className="self-start"
      >
        Agregar
      </QuorviSecondaryButton>
    </SettingsBlock>
  );
}

interface TaxCategoryRowProps {
  category: RestaurantTaxCategory;
  position: number;
  /**
   * Needs only the changed fields; the list merges them into the category.
   */
  onChange: (patch: Partial<RestaurantTaxCategory>) => void;
  onRemove: () => void;
}

function TaxCategoryRow({ category, position, onChange, onRemove }: TaxCategoryRowProps) {
  const { label, type, rate } = category;
  // Tells the rows apart for screen readers, since the visible labels are the same in each. A
  // blank name falls back to the place counted from one: spaces at position 1 give "2".
  const name = label.trim() || String(position + 1);
  // The name field is labelled by its place and not by the name, so its label holds still while
  // somebody types. The text is stored untrimmed, which lets a space be typed between two words.
  // The type needs a cast because the select hands back a plain string, though its options come
  // from TAX_TYPES.
  return (
    <div className="flex flex-wrap items-end gap-2 border-line border-t pt-3 first-of-type:border-0">
      <QuorviTextField
        label={`Nombre de categoría tributaria ${position + 1}`}
        placeholder="Nombre"
        maxLength={LONGEST_TEXT}
        className="min-w-48 grow"
        value={label}
        onChange={({ target }) => onChange({ label: target.value.slice(0, LONGEST_TEXT) })}
      />
      <LabelledField label="Tipo" className="min-w-44 grow">
        <QuorviSelect
          ariaLabel={`Tipo tributario ${name}`}
          modalTitle={`Tipo tributario ${name}`}
          options={TAX_TYPES}
          value={type}
          onChange={(chosen) => onChange({ type: chosen as TaxType })}
        />
      </LabelledField>
      <div className="w-28">
        <BoundedNumberField
          label="Tarifa (%)"
          aria-label={`Tarifa tributaria ${name}`}
          min={0}
          max={100}
          decimals={2}
          value={rate}
          onChange={(changed) => onChange({ rate: changed })}
        />
      </div>
      <QuorviSecondaryButton aria-label={`Quitar categoría tributaria ${name}`} onClick={onRemove}>
        Quitar
      </QuorviSecondaryButton>
    </div>
  );
}
