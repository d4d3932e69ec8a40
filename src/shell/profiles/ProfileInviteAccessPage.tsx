import { Copy } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { toLowerText } from "../../core/rules/text";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { disconnectDevice } from "../actions/disconnectDevice";
import { findTrustedProfile, openProfile } from "../actions/openProfile";
import { StoreLogo } from "../layout/StoreLogo";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { emptyCredentialStep, useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { InviteCredentialDialog } from "./InviteCredentialDialog";
import { InviteRequestStatus } from "./InviteRequestStatus";
import { InviteStatusBox } from "./InviteStatusBox";
import { getInviteProfileRoleLabel } from "./inviteRoleLabel";
import { ProfileChooser } from "./ProfileChooser";

/** What a member of the staff sees on a device of their own, until one of the store's profiles is unlocked. */
export default function ProfileInviteAccessPage() {
  const { translate } = useQuorviLanguage();
  const { access } = useInvite();
  const heldProfiles = useCollections(({ profiles }) => profiles);
  const { invite } = access;
  const profiles = access.profiles.length ? access.profiles : heldProfiles;
  const store = (invite?.store ?? {}) as Partial<StoreRecord>;
  const isRestaurant = usesRestaurantWords(store, profiles);
  const storeName =
    store.name ||
    (isRestaurant ? translate("Restaurante Quorvi", "Quorvi Restaurant") : translate("Tienda Quorvi", "Quorvi Store"));

  return (
    <main className="mx-auto flex w-full grow max-w-lg flex-col justify-center gap-6 p-4">
      <header className="flex flex-col items-center gap-2 text-center">
        <StoreLogo store={store as StoreRecord} className="size-20" />
        <p className="text-muted text-small">
          {isRestaurant
            ? translate("Acceso seguro al restaurante", "Secure restaurant access")
            : translate("Ingreso seguro por perfiles", "Secure profile access")}
        </p>
        <h1 className="font-bold text-title">{storeName}</h1>
        <p className="text-muted">
          {translate("No necesitas iniciar sesión con Google.", "You do not need to sign in with Google.")}
        </p>
      </header>
      {access.loading || !invite ? (
        <p role="status" className="flex flex-col items-center gap-3 py-8 text-muted">
          <QuorviLoadingSpinner />
          {translate("Preparando acceso seguro...", "Preparing secure access...")}
        </p>
      ) : invite.ok && invite.deviceStatus === "approved" ? (
        <ApprovedDevice profiles={profiles} isRestaurant={isRestaurant} />
      ) : (
        <InviteRequestStatus invite={invite} isRestaurant={isRestaurant} />
      )}
      <button type="button" onClick={disconnectDevice} className="min-h-11 text-muted underline underline-offset-2">
        {translate("Salir y desconectar dispositivo", "Sign out and disconnect device")}
      </button>
      <InviteCredentialDialog isRestaurant={isRestaurant} />
    </main>
  );
}

function usesRestaurantWords(store: Partial<StoreRecord>, profiles: TeamProfile[]): boolean {
  // Administrators may do everything, in any business.
  const hasRestaurantStaff = profiles.some(
    ({ role, permissions }) => role !== "master" && permissions?.some((id) => id.startsWith("restaurant_")),
  );
  return (
    toLowerText(store.businessType).trim() === "restaurant" || isRestaurantModeEnabled(store) || hasRestaurantStaff
  );
}

function ApprovedDevice({ profiles, isRestaurant }: { profiles: TeamProfile[]; isRestaurant: boolean }) {
  const { language, translate } = useQuorviLanguage();
  const trusted = findTrustedProfile(useSession(), useCollections());
  const choose = (profile: TeamProfile) => {
    if (profile.id === trusted?.id) openProfile(trusted);
    else useInvite.setState({ credentialStep: { ...emptyCredentialStep, profile } });
  };
  const copyLink = async () => {
    try {
      await writeClipboardText(window.location.href);
      showNotification(translate("Enlace copiado", "Link copied"));
    } catch {
      showNotification(translate("No se pudo copiar el enlace", "The link could not be copied"), "error");
    }
  };
  const getRoleLabel = (profile: TeamProfile) => {
    if (isRestaurant) return getInviteProfileRoleLabel(profile, language);
    return profile.role === "master" ? translate("Administrador", "Administrator") : translate("Perfil", "Profile");
  };
  return (
    <>
      <ApprovalStatus isRestaurant={isRestaurant} />
      {trusted && (
        <QuorviPrimaryButton onClick={() => openProfile(trusted)}>
          {translate(`Seguir como ${trusted.name}`, `Continue as ${trusted.name}`)}
        </QuorviPrimaryButton>
      )}
      {profiles.length ? (
        <ProfileChooser profiles={profiles} getRoleLabel={getRoleLabel} onChoose={choose} />
      ) : (
        <p className="text-center text-muted">
          {isRestaurant
            ? translate(
                "No hay accesos del equipo disponibles para este enlace.",
                "No team access profiles are available for this link.",
              )
            : translate("No hay perfiles disponibles para este enlace.", "No profiles are available for this link.")}
        </p>
      )}
      <button
        type="button"
        onClick={copyLink}
        className="flex min-h-11 items-center justify-center gap-2 text-muted underline underline-offset-2"
      >
        <Copy size={16} aria-hidden />
        {translate("Copiar enlace", "Copy link")}
      </button>
    </>
  );
}

function ApprovalStatus({ isRestaurant }: { isRestaurant: boolean }) {
  const { translate } = useQuorviLanguage();
  const isOnline = useSession((session) => session.isOnline);
  if (!isOnline) {
    return (
      <InviteStatusBox
        tone="border-warn bg-warn-ground text-warn"
        title={translate("Sin conexión", "Offline")}
        text={translate(
          "La clave de un perfil se comprueba en línea: para abrirlo hace falta internet.",
          "Profile credentials are checked online: opening one requires internet.",
        )}
      />
    );
  }
  return (
    <InviteStatusBox
      tone="border-good bg-good-ground text-good"
      title={translate("Dispositivo aprobado", "Device approved")}
      text={
        isRestaurant
          ? translate(
              "Elige tu acceso de Mesero, Caja, Cocina o Admin e ingresa con la contraseña o PIN asignado por el restaurante.",
              "Choose your Server, Cashier, Kitchen, or Admin access and enter the password or PIN assigned by the restaurant.",
            )
          : translate(
              "Elige tu perfil e ingresa con la contraseña o PIN asignado por la tienda.",
              "Choose your profile and enter the password or PIN assigned by the store.",
            )
      }
    />
  );
}
