/*
 * Lets the staff take spoiled or given-away ingredients off the stock. The choices come from the
 * ingredient groups among the products, and the filled-in form goes to the cloud together with an
 * id made for it. Only a successful answer replaces the form and its id, and a failed one leaves
 * both for another try. Messages about either outcome go through the hub.
 */
import { useMemo, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { isKeptInWholeUnits } from "../../goods/stock/productWeightPricing";
import { FoldedBlock } from "../../store-settings/FoldedBlock";
import { ChoiceSetting } from "../../store-settings/SettingsFields";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { createActionId } from "../operations/ownActions";
import { awaitAnswer } from "../operations/shellServices";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { describeIngredient, listIngredientChoices } from "./editor/ingredients";
import { listIngredientGroups } from "./menuItems";
import { LONGEST_WASTE_NOTE, restaurantWasteReasons, type WasteReason } from "./wasteReasons";

/**
 * Each call makes a new id, so two equal wastes entered one after the other count as two. The
 * quantity stays text while it is typed and becomes a number on sending.
 */
const openForm = () => ({ idempotencyKey: createActionId("waste"), quantity: "", note: "" });

/** Records ingredients that were thrown away or given away, and can no longer be cooked. */
export function WasteForm({ hub }: RestaurantTaskProps) {
  const { products, account, showNotification } = hub;
  const ingredients = useMemo(() => listIngredientChoices(listIngredientGroups(products)), [products]);
  const [isOpen, setOpen] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [ingredientKey, setIngredientKey] = useState("");
  // Kept outside the form, like the ingredient, so both remain chosen for the next entry after a
  // successful one.
  const [reason, setReason] = useState<WasteReason>("preparacion");
  /** One id for the filled-in form until the cloud has it, so that a lost answer takes nothing from the stock twice. */
  const [form, setForm] = useState(openForm);
  // Only the key is remembered and the ingredient is looked up anew, so its stock is current. If
  // it has left the products, this is undefined and nothing is sent.
  const ingredient = ingredients.find(({ key }) => key === ingredientKey);
  // Without ingredients there is nothing to throw away and the block is left out. The return has
  // to stay below the hooks, which must run on each render.
  if (ingredients.length === 0) return null;

  const record = async () => {
    // A second submit during the sending is dropped here.
    if (!ingredient || isSaving) return;
    setSaving(true);
    const { groupId, componentId } = ingredient;
    // The order matters: the number has to come after `form` to replace its text, so "2" goes out
    // as 2. The id and the note are sent as they stand in the form.
    const waste = { ...form, groupId, componentId, quantity: Number(form.quantity), reason };
    try {
      await awaitAnswer(restaurantClient.restaurantGastronomyRecordWaste({ ...account, ...waste }));
      // Reached only when the cloud has answered without an error. Doing this earlier would give a
      // repeated sending a new id, and the stock could be reduced twice.
      setForm(openForm());
      showNotification("Merma registrada y existencia actualizada.");
    } catch (error) {
      showNotification(describeFailure(error, "No fue posible registrar la merma."), "error");
    }
    // Runs after success and failure alike, because the catch block doesn't leave the function.
    // Otherwise one failed sending would block each later try.
    setSaving(false);
  };
  // Whether the quantity is asked for as a count depends on the stock of the chosen ingredient, so
  // the field can change with the choice.
  return (
    <FoldedBlock
      title="Registrar merma o desperdicio"
      text="Descuenta la existencia una sola vez y conserva auditoría."
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
    >
      <CheckedForm onSubmit={record} className="flex flex-col gap-3">
        <div className="quorvi-field-row grid gap-3 sm:grid-cols-2">
          <LabelledField label="Ingrediente">
            <QuorviSelect
              ariaLabel="Ingrediente"
              modalTitle="Ingrediente"
              placeholder="Ingrediente"
              required
              options={ingredients.map(describeIngredient)}
              value={ingredientKey}
              onChange={setIngredientKey}
            />
          </LabelledField>
          <QuorviNumberField
            label="Cantidad"
            placeholder="Cantidad"
            allowDecimal
            isCount={isKeptInWholeUnits({}, ingredient?.stock)}
            required
            mustBePositive
            value={form.quantity}
            onChange={({ target }) => setForm({ ...form, quantity: target.value })}
          />
          <ChoiceSetting label="Motivo" options={restaurantWasteReasons} value={reason} onChange={setReason} />
        </div>
        <QuorviTextField
          label="Nota"
          placeholder="Nota opcional de la merma"
          maxLength={LONGEST_WASTE_NOTE}
          value={form.note}
          onChange={({ target }) => setForm({ ...form, note: target.value })}
        />
        <QuorviSecondaryButton type="submit" loading={isSaving} className="self-start max-sm:w-full">
          Registrar
        </QuorviSecondaryButton>
      </CheckedForm>
    </FoldedBlock>
  );
}
