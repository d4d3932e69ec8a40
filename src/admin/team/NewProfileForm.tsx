import { type FormEvent, useState } from "react";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { useNewProfileDraft } from "./newProfileDraft";
import { ProfileForm } from "./ProfileForm";
import { createTeamActions, type TeamServices } from "./teamActions";

export function NewProfileForm(services: TeamServices) {
  const { store, editor, showNotification } = services;
  const { id, draft, change, clear } = useNewProfileDraft(store.id);
  const [credential, setCredential] = useState("");
  const [isSaving, setIsSaving] = useState(false);

  const create = async (event: FormEvent) => {
    event.preventDefault();
    if (isSaving) return;
    setIsSaving(true);
    if (await createTeamActions(services).createTeamProfile(id, draft, credential)) {
      clear();
      setCredential("");
    }
    setIsSaving(false);
  };

  return (
    <form onSubmit={create} className="flex flex-col gap-4">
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
      <QuorviPrimaryButton type="submit" themed={false} loading={isSaving} className="sm:self-start">
        {isRestaurantModeEnabled(store) ? "Añadir acceso al equipo" : "Añadir perfil"}
      </QuorviPrimaryButton>
    </form>
  );
}
