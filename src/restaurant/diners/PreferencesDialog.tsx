/*
 * Edits a draft of one diner's restaurant profile and hands it to the caller only when the form is
 * submitted. Each field sends a patch to `change`, which merges it into the draft, and the fields
 * show only while the draft has the consent to preferences. Promotions need a second consent,
 * nested in the first: giving back the first one clears the second as well. Comparing the draft
 * with the profile that came in tells a withdrawal from a consent that never existed, and this
 * decides the button text and the warning. The form closes only after a save that succeeded.
 */
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { toggleListValue } from "../../core/rules/listValues";
import { ChoiceSetting, FieldGrid } from "../../store-settings/SettingsFields";
import { FilterChip } from "../../ui/controls/FilterChip";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { createActionId } from "../operations/ownActions";
import { AllergensField } from "../settings/tasks/AllergensField";
import {
  DIETARY_TAG_OPTIONS,
  LONGEST_SERVICE_NOTE,
  MARKETING_CHANNEL_OPTIONS,
  profileListLimits,
  type RestaurantCustomerProfile,
  SEATING_PREFERENCE_OPTIONS,
  SPICE_LEVEL_OPTIONS,
} from "./customerProfile";
import type { FavoriteCandidate } from "./favoriteCandidates";

/**
 * The caller owns the stored profile and the saving; the dialog owns nothing but the draft.
 */
interface PreferencesDialogProps {
  profile: RestaurantCustomerProfile;
  /**
   * When this is empty the whole favourites group is left out, while the ids already in the
   * profile remain in the draft.
   */
  favoriteCandidates: readonly FavoriteCandidate[];
  /**
   * While this is true the form can't be closed, so the result of the save still finds it open.
   */
  isSaving: boolean;
  /**
   * Must resolve to true only if the profile was saved, because the dialog closes on true and
   * keeps the draft on false.
   */
  onSave: (edited: RestaurantCustomerProfile, actionId: string) => Promise<boolean>;
  onClose: () => void;
}

/** Begins with the diner's consent: without it there is nothing to fill in. */
export function PreferencesDialog({ profile, favoriteCandidates, isSaving, onSave, onClose }: PreferencesDialogProps) {
  // The profile is copied once, when the dialog mounts. A newer profile passed in later doesn't
  // replace the draft, so the caller has to mount the dialog anew to start from fresh values.
  const [edited, setEdited] = useState(profile);
  // Made by a function so that it is created once and not with each render. A second attempt after
  // a failed save therefore carries the same id, and a dialog that is opened again gets a new one.
  const [actionId] = useState(() => createActionId("preferences"));
  const isAllowed = edited.preferenceConsent.accepted;
  // Looks at the profile as it came in and not only at the draft: a diner who never agreed isn't
  // withdrawing anything, so they get the plain button and no warning.
  const isWithdrawn = profile.preferenceConsent.accepted && !isAllowed;
  // The merge goes one level deep. A patch for a consent has to spread the old consent itself, or
  // its other fields are lost. Building on `before` keeps patches that follow each other before
  // the next render.
  const change = (patch: Partial<RestaurantCustomerProfile>) => setEdited((before) => ({ ...before, ...patch }));
  // Returns a patch for `change`. Spreading `false` adds nothing, so ticking leaves the channels
  // alone and unticking empties them: from accepted with ["push"], unticking gives [], and ticking
  // again still gives [], so the channels must be chosen anew.
  const allowMarketing = (accepted: boolean) => ({
    marketingConsent: { ...edited.marketingConsent, accepted, ...(!accepted && { channels: [] }) },
  });
  // On false the form stays open with everything that was filled in, ready for another attempt.
  const submit = async () => {
    if (await onSave(edited, actionId)) onClose();
  };
  // The button has three texts: the draft has consent, the stored consent is being withdrawn, or
  // there was none and there still is none. The close button, the backdrop and `onClose` are each
  // blocked during a save.
  return (
    <FormDialog
      title="Preferencias del restaurante"
      submitLabel={isAllowed ? "Guardar preferencias" : isWithdrawn ? "Revocar y borrar" : "Guardar sin preferencias"}
      isDangerous={isWithdrawn}
      isSaving={isSaving}
      hideCloseButton={isSaving}
      closeOnBackdrop={!isSaving}
      maxWidth="sm:max-w-2xl"
      mobileFull
      keyboardAware
      backLayerId="crm:diner-preferences"
      backLayerLabel="Preferencias del restaurante"
      backLayerPriority={920}
      onSubmit={submit}
      onClose={() => !isSaving && onClose()}
    >
      <QuorviCheckbox
        label="Consentimiento para preferencias"
        description="El comensal autoriza guardar gustos, favoritos, alérgenos declarados y notas de servicio para futuras visitas."
        checked={isAllowed}
        onChange={({ target: { checked } }) =>
          change({
            preferenceConsent: { ...edited.preferenceConsent, accepted: checked },
            // Preferences return when the box is ticked again, but the consent to promotions has to be given anew.
            ...(!checked && allowMarketing(false)),
          })
        }
      />
      {isAllowed && (
        <>
          <Chips
            label="Preferencias alimentarias"
            options={DIETARY_TAG_OPTIONS}
            chosen={edited.dietaryTags}
            most={profileListLimits.dietaryTags}
            onChange={(dietaryTags) => change({ dietaryTags })}
          />
          <AllergensField
            label="Alérgenos declarados (separados por coma)"
            placeholder="Ej. maní, mariscos, leche"
            maxLength={400}
            hint={
              <span className="text-warn">
                Es una alerta operativa declarada por el comensal; cocina siempre debe confirmar riesgos y contaminación
                cruzada.
              </span>
            }
            value={edited.allergens}
            onChange={(allergens) => change({ allergens })}
          />
          <FieldGrid>
            <ChoiceSetting
              label="Ubicación preferida"
              options={SEATING_PREFERENCE_OPTIONS}
              value={edited.seatingPreference}
              onChange={(seatingPreference) => change({ seatingPreference })}
            />
            <ChoiceSetting
              label="Nivel de picante"
              options={SPICE_LEVEL_OPTIONS}
              value={edited.spiceLevel}
              onChange={(spiceLevel) => change({ spiceLevel })}
            />
          </FieldGrid>
          {favoriteCandidates.length > 0 && (
            <Favorites
              candidates={favoriteCandidates}
              chosen={edited.favoriteProductIds}
              onChange={(favoriteProductIds) => change({ favoriteProductIds })}
            />
          )}
          <QuorviTextArea
            label="Nota de servicio"
            placeholder="Ej. Prefiere bebidas sin hielo"
            rows={3}
            maxLength={LONGEST_SERVICE_NOTE}
            value={edited.serviceNotes}
            onChange={({ target }) => change({ serviceNotes: target.value })}
          />
          <QuorviCheckbox
            label="Consentimiento separado para promociones"
            description="No se activa automáticamente por guardar preferencias."
            checked={edited.marketingConsent.accepted}
            onChange={({ target }) => change(allowMarketing(target.checked))}
          />
          {edited.marketingConsent.accepted && (
            <Chips
              label="Canales para promociones"
              options={MARKETING_CHANNEL_OPTIONS}
              chosen={edited.marketingConsent.channels}
              most={profileListLimits.channels}
              onChange={(channels) => change({ marketingConsent: { ...edited.marketingConsent, channels } })}
            />
          )}
        </>
      )}
      {isWithdrawn && (
        <p role="status" className="flex items-start gap-2 rounded-control bg-bad-ground px-3 py-2 text-bad">
          <TriangleAlert size={20} aria-hidden className="shrink-0" />
          Guardar revocará el consentimiento y eliminará preferencias, favoritos, alérgenos, notas y autorización
          promocional.
        </p>
      )}
    </FormDialog>
  );
}

/**
 * Values are plain strings here, so the same group serves the dietary tags and the promotion
 * channels.
 */
interface ChipsProps {
  label: string;
  options: readonly { value: string; label: string }[];
  chosen: readonly string[];
  /**
   * The limit for the list, taken from `profileListLimits` so that the form and the reading of a
   * profile agree on it.
   */
  most: number;
  onChange: (chosen: string[]) => void;
}

/**
 * Keeps no state of its own: a chip is pressed if its value is in `chosen`, and a click passes a
 * whole new list up, which comes back as `chosen` with the next render.
 */
function Chips({ label, options, chosen, most, onChange }: ChipsProps) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-small">{label}</legend>
      <div className="flex flex-wrap gap-2">
        {options.map((option) => (
          <FilterChip
            key={option.value}
            aria-pressed={chosen.includes(option.value)}
            onClick={() => onChange(toggleListValue(chosen, option.value, most))}
          >
            {option.label}
          </FilterChip>
        ))}
      </div>
    </fieldset>
  );
}

interface FavoritesProps {
  candidates: readonly FavoriteCandidate[];
  /**
   * May hold ids that aren't among the candidates; these have no box here.
   */
  chosen: readonly string[];
  onChange: (chosen: string[]) => void;
}

/** Favourites that the diner hasn't ordered lately stay as they are. */
function Favorites({ candidates, chosen, onChange }: FavoritesProps) {
  // A box toggles its id within the whole `chosen` list. Building the list from the ticked boxes
  // instead would lose the ids without a box: with ["old", "soup"] and only "soup" as a candidate,
  // "old" would vanish at the first click.
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-small">Platos y bebidas favoritos</legend>
      <div className="grid gap-2 sm:grid-cols-2">
        {candidates.map(({ id, name }) => (
          <QuorviCheckbox
            key={id}
            label={name}
            checked={chosen.includes(id)}
            onChange={() => onChange(toggleListValue(chosen, id, profileListLimits.favoriteProductIds))}
          />
        ))}
      </div>
    </fieldset>
  );
}
