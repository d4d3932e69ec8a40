/*
 * Draws the form in which a campaign is made or changed, all of it from one draft that the parent
 * owns. Each section gets the whole draft and sends back a whole changed one, which the next
 * render shows; the only state kept here is whether a product picker is open. The type decides the
 * middle part: a percentage with its scope and exclusions, or a list of products with a price
 * each. A change of type or of the chosen products goes through the functions for drafts, not
 * through a plain copy with one field replaced.
 */
import { useState } from "react";
import { DearerSizes } from "../../inventory/editor/DearerSizes";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { findPercentageFault, findShortage } from "./buildCampaign";
import { CampaignPriceList } from "./CampaignPriceList";
import { CampaignProductPicker } from "./CampaignProductPicker";
import { type CampaignCategory, type CampaignProducts, listDearerCampaignSizes } from "./campaignProducts";
import { normalizePromotionCode } from "./promotionCampaigns";
import { type CampaignDraft, changeCampaignType, chooseCampaignProducts } from "./promotionDraft";

/**
 * What every section works with. A handler must spread the draft into what it sends, or the fields
 * of the other sections are lost.
 */
interface FieldsProps {
  draft: CampaignDraft;
  onChange: (draft: CampaignDraft) => void;
  products: CampaignProducts;
  categories: readonly CampaignCategory[];
}

interface PromotionCampaignFormProps extends FieldsProps {
  fault: string;
  onSave: () => void;
  onClose: () => void;
}

/** Everything that a campaign can be. */
export function PromotionCampaignForm({ fault, onSave, onClose, ...fields }: PromotionCampaignFormProps) {
  const { draft, onChange } = fields;
  // Starts from the draft of this render, so an event should call it once: a second call would
  // build on the same old draft and undo the first.
  const change = (changed: Partial<CampaignDraft>) => onChange({ ...draft, ...changed });
  // Pressing the type that is already chosen sends nothing, so changeCampaignType runs only for a
  // real change. Presses on the backdrop don't close the form, so a stray one doesn't cost what
  // was typed.
  return (
    <FormDialog
      tellsFaults
      title={draft.id ? "Editar campaña" : "Nueva campaña"}
      maxWidth="sm:max-w-xl"
      mobileFull
      closeOnBackdrop={false}
      onClose={onClose}
      onSubmit={onSave}
      fault={fault}
    >
      <QuorviSegmentedControl
        label="Tipo"
        value={draft.type}
        options={TYPES}
        onChange={(type) => type !== draft.type && onChange(changeCampaignType(draft, type))}
      />
      <QuorviTextField
        required
        label="Nombre"
        placeholder="Ej. Fin de semana"
        maxLength={80}
        value={draft.name}
        onChange={({ target }) => change({ name: target.value })}
      />
      <CodeFields {...fields} />
      {draft.type === "automatic" ? <PercentageFields {...fields} /> : <FixedPriceFields {...fields} />}
      <QuorviNumberField
        label="Compra mínima"
        hint="Deja 0 para aplicar sin mínimo. Solo cuentan productos elegibles. En la caja cuenta cada producto por separado."
        isMoney
        min={0}
        placeholder="0"
        value={draft.minimumSubtotal}
        onChange={({ target }) => change({ minimumSubtotal: target.value })}
      />
      <PeriodFields {...fields} />
      <div className="flex flex-col gap-2">
        {SWITCHES.map(({ field, ...texts }) => (
          <QuorviSwitch
            key={field}
            {...texts}
            checked={draft[field]}
            onChange={({ target }) => change({ [field]: target.checked })}
          />
        ))}
        <QuorviSwitch
          label="Campaña activa"
          description="Las campañas pausadas se conservan, pero no aplican descuentos."
          checked={draft.status === "active"}
          onChange={({ target }) => change({ status: target.checked ? "active" : "paused" })}
        />
      </div>
    </FormDialog>
  );
}

const IN_PROPORTION = "Para un descuento en proporción, elige “Porcentaje”.";

/**
 * The constant assertion keeps the values as the two literal types, so the control hands back a
 * campaign type and not just some string.
 */
const TYPES = [
  { value: "automatic", label: "Porcentaje" },
  { value: "fixed_price", label: "Precio" },
] as const;

/**
 * Each entry names a boolean of the draft, which the form reads and writes under that name. The
 * switch for an active campaign stands apart because the status is one of two words.
 */
const SWITCHES = [
  { field: "excludeCashOnDelivery", label: "No aplica para pagos contra entrega" },
  { field: "excludeMadeToOrder", label: "No aplica para productos por encargo" },
  {
    field: "showCatalogNotice",
    label: "Mostrar aviso de campaña en Catálogo",
    description: "El aviso se mostrará cuando publiques la actualización del catálogo.",
  },
] as const;

/**
 * The switch empties the code whichever way it goes: no code stays behind in the draft while its
 * field is hidden, and switching on again begins with an empty one.
 */
function CodeFields({ draft, onChange }: FieldsProps) {
  return (
    <>
      <QuorviSwitch
        label="Requiere código de oferta"
        description="Si está activo, el descuento solo se aplica cuando el cliente escribe el código en el carrito del catálogo."
        checked={draft.requiresCode}
        onChange={({ target }) => onChange({ ...draft, requiresCode: target.checked, code: "" })}
      />
      {draft.requiresCode && (
        <QuorviTextField
          label="Código de oferta"
          fault={findShortage(draft.code)}
          hint="Solo letras y números. No distingue mayúsculas."
          placeholder="Ej. VERANO20"
          autoCapitalize="characters"
          autoComplete="off"
          spellCheck={false}
          value={draft.code}
          onChange={({ target }) => onChange({ ...draft, code: normalizeTypedCode(target) })}
        />
      )}
    </>
  );
}

/** The field gets its capitals at once: React would write them later, and send the caret to the end. */
function normalizeTypedCode(field: HTMLInputElement): string {
  // The caret belongs after what remains of the text before it. If a hyphen typed into "VER-ANO"
  // is dropped, "VER-" shrinks to "VER" and the caret goes to 3, not 4. Where the browser gives no
  // position, the whole text is measured and the caret goes to the end.
  const caret = normalizePromotionCode(field.value.slice(0, field.selectionStart ?? undefined)).length;
  // Writing the value can move the caret, so the position is worked out before this line and set
  // after it.
  field.value = normalizePromotionCode(field.value);
  field.setSelectionRange(caret, caret);
  // The draft gets the very text that the field already shows, which leaves React nothing to
  // write.
  return field.value;
}

/**
 * Choosing another scope changes only the scope. The products and the category picked earlier stay
 * in the draft, so going back to them finds them as they were.
 */
function PercentageFields(fields: FieldsProps) {
  const { draft, onChange, categories } = fields;
  // Made anew for each render because of the count. Zero becomes undefined, so that the option has
  // no number at all instead of a 0.
  const scopes = [
    { value: "all", label: "Todos" },
    { value: "products", label: "Específicos", count: draft.productIds.length || undefined },
    { value: "category", label: "Categoría" },
  ] as const;
  return (
    <>
      <QuorviNumberField
        label="Porcentaje de descuento"
        // Without its comma, 7,5 would be 75.
        allowDecimal
        fault={findPercentageFault(draft.percentage)}
        min={1}
        max={100}
        value={draft.percentage}
        onChange={({ target }) => onChange({ ...draft, percentage: target.value })}
      />
      <QuorviSegmentedControl
        label="Productos incluidos"
        value={draft.scope}
        options={scopes}
        onChange={(scope) => onChange({ ...draft, scope })}
      />
      {draft.scope === "products" && <ChosenProducts {...fields} />}
      {draft.scope === "category" && (
        <LabelledField label="Categoría incluida">
          <QuorviSelect
            required
            modalTitle="Categoría incluida"
            placeholder="Seleccionar categoría"
            options={[
              { value: "", label: "Seleccionar categoría" },
              ...categories.map(({ id, name }) => ({ value: id, label: name })),
            ]}
            value={draft.categoryId}
            onChange={(categoryId) => onChange({ ...draft, categoryId })}
          />
        </LabelledField>
      )}
      <ExclusionFields {...fields} />
    </>
  );
}

/**
 * There is no scope or exclusion to choose here, as the campaign covers just the products picked.
 * Typing a price changes productPrices alone, while picking products goes through
 * chooseCampaignProducts.
 */
function FixedPriceFields(fields: FieldsProps) {
  const { draft, onChange, products } = fields;
  // Worked out from the draft at each render, so the warning follows the prices while they are
  // typed. It matters because one price takes more off a dear size: at 29,000, a size of 62,000
  // drops by 33,000 and one of 120,000 by 91,000.
  const dearerSizes = listDearerCampaignSizes(draft.productPrices, products);
  return (
    <>
      <ChosenProducts {...fields} />
      {draft.productPrices.length > 0 && (
        <CampaignPriceList
          prices={draft.productPrices}
          products={products}
          onChange={(productPrices) => onChange({ ...draft, productPrices })}
        />
      )}
      <DearerSizes sizes={dearerSizes} />
      {dearerSizes.length > 0 && <p className="text-muted text-small">{IN_PROPORTION}</p>}
    </>
  );
}

/**
 * Used for both types. Each tick in the picker reaches the draft at once, so the count on the
 * button follows while the dialog is still open. The picker is mounted only while it is needed,
 * and so begins each time with an empty search.
 */
function ChosenProducts({ draft, onChange }: FieldsProps) {
  const [isPicking, setIsPicking] = useState(false);
  const count = draft.productIds.length;
  return (
    <>
      <QuorviSecondaryButton onClick={() => setIsPicking(true)}>
        {count > 0 ? `Editar ${count} productos` : "Seleccionar productos"}
      </QuorviSecondaryButton>
      {isPicking && (
        <CampaignProductPicker
          selectedIds={draft.productIds}
          onChange={(productIds) => onChange(chooseCampaignProducts(draft, productIds))}
          onClose={() => setIsPicking(false)}
        />
      )}
    </>
  );
}

/**
 * Shown only for a percentage. The excluded products are a list of their own, independent of the
 * included ones, and so are stored as they come from the picker.
 */
function ExclusionFields({ draft, onChange, categories }: FieldsProps) {
  const [isPicking, setIsPicking] = useState(false);
  const { excludedProductIds, excludedCategoryIds, excludeCategoriesEnabled } = draft;
  const count = excludedProductIds.length;
  // The id is taken out first and then added if it is excluded, so it can't be in the list twice.
  // From "a, b", excluding "a" gives "b, a", and including it again leaves "b".
  const exclude = (id: string, isExcluded: boolean) => {
    const others = excludedCategoryIds.filter((other) => other !== id);
    onChange({ ...draft, excludedCategoryIds: isExcluded ? [...others, id] : others });
  };
  // Switching the categories on or off empties their list, so none stays excluded while the
  // checkboxes are hidden.
  return (
    <fieldset className="flex flex-col gap-2 rounded-card border border-line p-3">
      <legend className="px-1 font-medium text-small">Exclusiones</legend>
      <QuorviSecondaryButton onClick={() => setIsPicking(true)}>
        {count > 0 ? `${count} productos excluidos` : "Excluir productos"}
      </QuorviSecondaryButton>
      <QuorviSwitch
        label="No aplica para ciertas categorías"
        checked={excludeCategoriesEnabled}
        onChange={({ target }) =>
          onChange({ ...draft, excludeCategoriesEnabled: target.checked, excludedCategoryIds: [] })
        }
      />
      {excludeCategoriesEnabled && (
        <LabelledField label="Categorías excluidas">
          <div className="max-h-56 overflow-y-auto overscroll-contain">
            {categories.map(({ id, name }) => (
              <QuorviCheckbox
                key={id}
                label={name}
                checked={excludedCategoryIds.includes(id)}
                onChange={({ target }) => exclude(id, target.checked)}
              />
            ))}
          </div>
        </LabelledField>
      )}
      {isPicking && (
        <CampaignProductPicker
          title="Productos excluidos"
          selectedIds={excludedProductIds}
          onChange={(chosen) => onChange({ ...draft, excludedProductIds: chosen })}
          onClose={() => setIsPicking(false)}
        />
      )}
    </fieldset>
  );
}

/**
 * Either date can be set without the other. The start serves as the minimum of the end, so the
 * calendar for the end depends on the start and not the other way round.
 */
function PeriodFields({ draft, onChange }: FieldsProps) {
  return (
    <div className="grid grid-cols-2 gap-3">
      <LabelledField label="Inicia">
        <QuorviDateField
          placeholder="Sin fecha"
          modalTitle="Fecha de inicio"
          value={draft.startsAt}
          onChange={(startsAt) => onChange({ ...draft, startsAt })}
        />
      </LabelledField>
      <LabelledField label="Finaliza">
        <QuorviDateField
          placeholder="Sin fecha"
          modalTitle="Fecha final"
          min={draft.startsAt}
          value={draft.endsAt}
          onChange={(endsAt) => onChange({ ...draft, endsAt })}
        />
      </LabelledField>
    </div>
  );
}
