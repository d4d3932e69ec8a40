import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { getTeamProfileRoleLabel, type TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { getRestaurantProfileRoleLabel } from "../../restaurant/staff/staffPresets";
import { wasStoreEntered } from "../account/profileLock";
import { disconnectDevice } from "../actions/disconnectDevice";
import { findTrustedProfile } from "../actions/openProfile";
import OtherStoreButtons from "../gates/OtherStoreButtons";
import { StoreLogo } from "../layout/StoreLogo";
import { useLiveStore } from "../loading/useLiveStore";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { CurrentProfile } from "./CurrentProfile";
import { FirstProfileForm } from "./FirstProfileForm";
import { forgetPin } from "./forgottenPin";
import { ProfileChooser } from "./ProfileChooser";
import { ProfilePinPanel } from "./ProfilePinPanel";
import { useProfileLock } from "./useProfileLock";

/** "Who is it?": every sale is recorded under a profile, so nothing opens before one is chosen. */
export default function ProfileLockScreen() {
  const { language, translate } = useQuorviLanguage();
  const session = useSession();
  const collections = useCollections();
  const store = getActiveStore(session, collections);
  const lock = useProfileLock(store?.profileSecurityMode);
  // Somebody who forgot their PIN waits here for a new one.
  useLiveStore();
  if (!store) return null;
  const profiles = collections.profiles.filter(({ storeId }) => storeId === store.id);
  const trusted = findTrustedProfile(session, collections);
  const isRestaurant = isRestaurantModeEnabled(store);
  const getRoleLabel = (profile: TeamProfile) =>
    isRestaurant
      ? getRestaurantProfileRoleLabel(profile, language)
      : getTeamProfileRoleLabel(profile.role, false, language);
  // A list that couldn't be read is empty too: then nobody may make themselves the administrator.
  const mayCreateFirst = !profiles.length && session.areProfilesKnown && session.currentUserData?.role === "master";
  // Whoever came from another store may have no profile here. A till where people work offers no other store to passers-by.
  const mayGoBack = !profiles.length || !wasStoreEntered(getAccountDataOwner(), store.id);

  return (
    <main className="mx-auto flex w-full grow max-w-xl flex-col justify-center gap-6 p-4">
      <StoreLogo store={store} className="mx-auto size-20" />
      <header className="flex flex-col gap-1 text-center">
        <h1 className="font-semibold text-title">
          {isRestaurant
            ? translate("¿Quién inicia el servicio?", "Who is starting the shift?")
            : translate("¿Qué perfil vas a usar?", "Which profile will you use?")}
        </h1>
        <p className="text-muted">
          {isRestaurant
            ? translate(
                "Selecciona tu perfil para abrir el espacio de trabajo correspondiente en sala, caja o administración.",
                "Select your profile to open the appropriate workspace for front of house, the cash register, or administration.",
              )
            : translate(
                "Selecciona un perfil para registrar las ventas a su nombre.",
                "Select a profile to record sales under that person.",
              )}
        </p>
      </header>
      {trusted && (
        <CurrentProfile profile={trusted} roleLabel={getRoleLabel(trusted)} storeMode={store.profileSecurityMode} />
      )}
      {profiles.length ? (
        <ProfileChooser profiles={profiles} getRoleLabel={getRoleLabel} onChoose={lock.choose} />
      ) : (
        <NoProfiles store={store} isRestaurant={isRestaurant} areKnown={session.areProfilesKnown} />
      )}
      {mayCreateFirst && (
        <FirstProfileForm storeId={store.id} storeMode={store.profileSecurityMode} isRestaurant={isRestaurant} />
      )}
      {mayGoBack && (
        <div className="flex flex-wrap justify-center gap-2 empty:hidden">
          <OtherStoreButtons storeId={store.id} />
        </div>
      )}
      <button type="button" onClick={disconnectDevice} className="min-h-11 text-muted underline underline-offset-2">
        {translate("Salir y desconectar dispositivo", "Sign out and disconnect device")}
      </button>
      <ProfilePinPanel
        lock={lock}
        onForgotten={async () => {
          if (lock.request && (await forgetPin(lock.request.profile, lock.mode))) lock.close();
        }}
      />
    </main>
  );
}

interface NoProfilesProps {
  store: StoreRecord;
  isRestaurant: boolean;
  /** The cloud has said that there are none. */
  areKnown: boolean;
}

function NoProfiles({ store, isRestaurant, areKnown }: NoProfilesProps) {
  const { translate } = useQuorviLanguage();
  const unread = [
    translate(
      `Este dispositivo aún no conoce los perfiles de ${store.name}.`,
      `This device does not know the profiles of ${store.name} yet.`,
    ),
    translate("Aparecen en cuanto haya conexión.", "They appear as soon as there is a connection."),
  ];
  const none = isRestaurant
    ? [
        translate("Este restaurante todavía no tiene perfiles.", "This restaurant does not have any profiles yet."),
        translate(
          "Crea el primer administrador para configurar el servicio y organizar al equipo.",
          "Create the first administrator profile to configure service and organize the team.",
        ),
      ]
    : [
        translate("Esta tienda todavía no tiene perfiles.", "This store does not have any profiles yet."),
        translate(
          "Crea el primer administrador para poder entrar y gestionar la caja.",
          "Create the first administrator profile to access and manage the cash register.",
        ),
      ];
  const texts = areKnown ? none : unread;
  return (
    <div className="rounded-card border border-line border-dashed p-6 text-center">
      <p className="font-medium">{texts[0]}</p>
      <p className="text-muted">{texts[1]}</p>
    </div>
  );
}
