/*
 * Collects the details of a new team profile and creates it. The draft and its id come from
 * `useNewProfileDraft` and outlast the form, while the PIN or password lives only in this
 * component. Both are cleared together after a success or a cancel.
 */
import { useState } from "react";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useNewProfileDraft } from "./newProfileDraft";
import { ProfileForm } from "./ProfileForm";
import { createTeamActions, type TeamServices } from "./teamActions";

export function NewProfileForm(services: TeamServices) {
  const { store, editor, showNotification } = services;
  const { id, draft, change, clear } = useNewProfileDraft(services);
  const [credential, setCredential] = useState("");
  const [isSaving, setIsSaving] = useState(false);

  const empty = () => {
    clear();
    setCredential("");
  };
  const create = async () => {
    // Ignores another submit while the first is waiting for its answer.
    if (isSaving) return;
    setIsSaving(true);
    // A false answer leaves the id and the fields as they are, so the next attempt sends the same
    // id and can't add a second profile.
    if (await createTeamActions(services).createTeamProfile(id, draft, credential)) empty();
    setIsSaving(false);
  };

  return (
    <CheckedForm tellsFaults onSubmit={create} className="flex flex-col gap-4">
      <ProfileForm
        isNew
        store={store}
        editor={editor}
        draft={draft}
        onChange={change}
        credential={credential}
        onCredentialChange={setCredential}
        showNotification={showNotification}
      />
      <div className="flex flex-wrap gap-2">
        {id && (
          <QuorviSecondaryButton onClick={empty} disabled={isSaving}>
            Cancelar
          </QuorviSecondaryButton>
        )}
        <QuorviPrimaryButton type="submit" loading={isSaving} className="grow sm:grow-0">
          {isRestaurantModeEnabled(store) ? "Añadir acceso al equipo" : "Añadir perfil"}
        </QuorviPrimaryButton>
      </div>
    </CheckedForm>
  );
}
