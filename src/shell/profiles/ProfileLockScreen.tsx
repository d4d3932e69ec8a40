import { signOut } from "firebase/auth";
import { useState } from "react";
import { backendAuth } from "../../core/backend/backendAuth";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { getProfileDisplayName, getProfileRoleLabel, type TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { disconnectDevice, lockCurrentProfile } from "../actions/device";
import { findTrustedProfile } from "../actions/openProfile";
import { StoreLogo } from "../layout/StoreLogo";
import { setConfirmDialog, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";
import { ChangePinDialog } from "./ChangePinDialog";
import { FirstProfileForm } from "./FirstProfileForm";
import { requestOwnerPinReset } from "./ownerPinReset";
import { ProfileAvatar } from "./ProfileAvatar";
import { ProfileChooser } from "./ProfileChooser";
import { ProfilePinPanel } from "./ProfilePinPanel";
import { requestPinReset } from "./profileRecords";
import { useProfileLock } from "./useProfileLock";

const ENGLISH_ROLES: Record<string, string> = { master: "Administrator", seller: "Salesperson", sales: "Cashier" };

/** "Who is it?": every sale is recorded under a profile, so nothing opens before one is chosen. */
export default function ProfileLockScreen() {
  const { translate } = useQuorviLanguage();
  const session = useSession();
  const collections = useCollections();
  const store = getActiveStore(session, collections);
  const lock = useProfileLock(store?.profileSecurityMode);
  if (!store) return null;
  const profiles = collections.profiles.filter(({ storeId }) => storeId === store.id);
  const trusted = findTrustedProfile(session, collections);
  const isRestaurant = isRestaurantModeEnabled(store);
  const getRoleLabel = (profile: TeamProfile) =>
    translate(getProfileRoleLabel(profile, store), ENGLISH_ROLES[profile.role] ?? "Team");
  // A list that couldn't be read is empty too: then nobody may make themselves the administrator.
  const mayCreateFirst = !profiles.length && session.areProfilesKnown && session.currentUserData?.role === "master";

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
      {trusted && <CurrentProfile profile={trusted} storeMode={store.profileSecurityMode} />}
      {profiles.length ? (
        <ProfileChooser profiles={profiles} getRoleLabel={getRoleLabel} onChoose={lock.choose} />
      ) : (
        <NoProfiles isRestaurant={isRestaurant} />
      )}
      {mayCreateFirst && (
        <FirstProfileForm storeId={store.id} storeMode={store.profileSecurityMode} isRestaurant={isRestaurant} />
      )}
      <button type="button" onClick={disconnectDevice} className="min-h-11 text-muted underline underline-offset-2">
        {translate("Salir y desconectar dispositivo", "Sign out and disconnect device")}
      </button>
      <ProfilePinPanel
        lock={lock}
        onForgotten={() => {
          if (lock.request) void forgetPin(lock.request.profile, lock);
        }}
      />
    </main>
  );
}

function NoProfiles({ isRestaurant }: { isRestaurant: boolean }) {
  const { translate } = useQuorviLanguage();
  const texts = isRestaurant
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
  return (
    <div className="rounded-card border border-line border-dashed p-6 text-center">
      <p className="font-medium">{texts[0]}</p>
      <p className="text-muted">{texts[1]}</p>
    </div>
  );
}

function CurrentProfile({ profile, storeMode }: { profile: TeamProfile; storeMode: unknown }) {
  const { translate } = useQuorviLanguage();
  const [isChangingPin, setIsChangingPin] = useState(false);
  return (
    <section
      aria-label={translate("Perfil actual", "Current profile")}
      className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-surface p-4"
    >
      <ProfileAvatar profile={profile} className="size-11" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-semibold">{getProfileDisplayName(profile)}</p>
        <p className="text-muted text-small">{getProfileRoleLabel(profile)}</p>
      </div>
      <div className="flex gap-2">
        <QuorviSecondaryButton onClick={() => setIsChangingPin(true)}>
          {translate("Cambiar PIN", "Change PIN")}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={lockCurrentProfile}>
          {translate("Bloquear perfil", "Lock profile")}
        </QuorviSecondaryButton>
      </div>
      {isChangingPin && (
        <ChangePinDialog profile={profile} storeMode={storeMode} onClose={() => setIsChangingPin(false)} />
      )}
    </section>
  );
}

/** The owner proves who they are with Google; anybody else asks the administrator. */
async function forgetPin(
  profile: TeamProfile,
  { mode, close }: Pick<ReturnType<typeof useProfileLock>, "mode" | "close">,
): Promise<void> {
  const { authUser, currentUserData } = useSession.getState();
  if (profile.isOwner) {
    setConfirmDialog({
      title: "Restablecer PIN matriz",
      msg: "Este es el administrador matriz. Si olvido la clave, solo podrá ingresar de nuevo autenticandose con Google usando la cuenta con la que se creo la tienda. Al volver a entrar se pedira una clave nueva.",
      action: () =>
        runWithBusyIndicator("Saliendo", async () => {
          requestOwnerPinReset(profile.storeId, { profileId: profile.id, ownerUid: authUser?.uid ?? "" });
          await signOut(backendAuth);
        }),
    });
    return;
  }
  try {
    const requesterName = currentUserData?.name || authUser?.displayName || "Usuario";
    await runWithBusyIndicator("Enviando solicitud", () => requestPinReset(profile, mode, requesterName));
    close();
    showNotification("Solicitud enviada al administrador");
  } catch {
    showNotification("No se pudo enviar la solicitud", "error");
  }
}
