/*
 * Renders the form for a new store's name, address and country without keeping any state itself.
 * The values come from the draft, an edit goes out through onChange, and submitting calls onSubmit
 * without arguments. The parent therefore has to hold the draft and create the store from it.
 * Restaurant mode changes the wording and nothing else.
 */
import { storeCountryOptions } from "../../core/rules/storeCountry";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { NewStoreDraft } from "./storesDraft";

interface NewStoreFormProps {
  draft: NewStoreDraft;
  isCreating: boolean;
  restaurantMode: boolean;
  /**
   * Gets a patch with just the edited field, such as { name: "Centro" }. The parent has to merge
   * it into the draft, or the other two fields would be lost.
   */
  onChange: (change: Partial<NewStoreDraft>) => void;
  onSubmit: () => void;
}

/** Switches off the browser's corrections, which don't help with names and addresses. */
const AS_TYPED = { autoComplete: "off", autoCorrect: "off", spellCheck: false, autoCapitalize: "words" } as const;

export function NewStoreForm({ draft, isCreating, restaurantMode, onChange, onSubmit }: NewStoreFormProps) {
  // Takes the store wording first and the restaurant wording second; swapping them would show each
  // kind of business the other's text.
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  const title = say("Nueva sede o tienda", "Nueva sede");
  // Serves as the visible label, the select's accessible name and its modal's title, so the three
  // agree.
  const country = say("País de la tienda", "País de la sede");
  return (
    <CheckedForm
      tellsFaults
      aria-label={title}
      onSubmit={onSubmit}
      className="grid gap-3 rounded-card border border-line p-4 sm:grid-cols-2"
    >
      <h3 className="font-semibold sm:col-span-2">{title}</h3>
      <QuorviTextField
        {...AS_TYPED}
        required
        name="quorvi-admin-new-store-name"
        label={say("Nombre de la tienda", "Nombre de la sede")}
        placeholder={say("Nombre de la tienda", "Nombre de la sede")}
        value={draft.name}
        onChange={({ target }) => onChange({ name: target.value })}
      />
      <QuorviTextField
        {...AS_TYPED}
        required
        name="quorvi-admin-new-store-address"
        label="Dirección"
        placeholder="Dirección"
        value={draft.address}
        onChange={({ target }) => onChange({ address: target.value })}
      />
      <LabelledField label={country}>
        <QuorviSelect
          value={draft.countryCode}
          options={storeCountryOptions}
          ariaLabel={country}
          modalTitle={country}
          onChange={(countryCode) => onChange({ countryCode })}
        />
      </LabelledField>
      <QuorviPrimaryButton type="submit" loading={isCreating} className="self-end">
        {say("Guardar nueva tienda", "Guardar nueva sede")}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
