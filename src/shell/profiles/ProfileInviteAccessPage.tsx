import { Copy, Lock, RefreshCw } from "lucide-react";
import { type ReactNode, useEffect } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { toLowerText } from "../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  closeInviteCredentialDialog,
  resolveProfileInviteLink,
  submitInviteCredential,
} from "../access/invitedSession";
import type { ProfileInviteStatus } from "../access/profileInviteClient";
import { disconnectDevice } from "../actions/device";
import { StaffAccess } from "../gates/StaffAccess";
import { StoreLogo } from "../layout/StoreLogo";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { type CredentialStep, emptyCredentialStep, useInvite } from "../state/invite";
import { getInviteProfileRoleLabel } from "./inviteRoleLabel";
import { ProfileAvatar } from "./ProfileAvatar";

/** What a member of the staff sees on a device of their own, until one of the store's profiles is unlocked. */
export default function ProfileInviteAccessPage() {
  const { translate } = useQuorviLanguage();
  const { access } = useInvite();
  const heldProfiles = useCollections(({ profiles }) => profiles);
  const { invite } = access;
  const profiles = access.profiles.length ? access.profiles : heldProfiles;
  const isAccepted = invite?.ok && invite.deviceStatus === "approved";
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
      {access.loading ? (
        <p role="status" className="flex flex-col items-center gap-3 py-8 text-muted">
          <QuorviLoadingSpinner />
          {translate("Preparando acceso seguro...", "Preparing secure access...")}
        </p>
      ) : isAccepted ? (
        <ApprovedDevice profiles={profiles} isRestaurant={isRestaurant} />
      ) : invite?.ok ? (
        <WaitingDevice invite={invite} isRestaurant={isRestaurant} />
      ) : (
        <Box
          tone="border-line"
          title={translate("Enlace no disponible", "Link unavailable")}
          text={
            invite?.message ||
            translate(
              "El enlace fue desactivado o regenerado por el administrador.",
              "The administrator disabled or regenerated this link.",
            )
          }
        >
          <CheckStatusButton />
        </Box>
      )}
      {!access.loading && !isAccepted && invite?.deviceStatus !== "pending" && (
        <StaffAccess label={translate("Ingresar un código nuevo", "Enter a new code")} />
      )}
      <button type="button" onClick={disconnectDevice} className="min-h-11 text-muted underline underline-offset-2">
        {translate("Salir y desconectar dispositivo", "Sign out and disconnect device")}
      </button>
      <CredentialDialog isRestaurant={isRestaurant} isVerifying={access.verifying} />
    </main>
  );
}

function usesRestaurantWords(store: Partial<StoreRecord>, profiles: TeamProfile[]): boolean {
  const hasRestaurantStaff = profiles.some(({ permissions }) =>
    permissions?.some((id) => id.startsWith("restaurant_")),
  );
  return (
    toLowerText(store.businessType).trim() === "restaurant" || isRestaurantModeEnabled(store) || hasRestaurantStaff
  );
}

function Box({ tone, title, text, children }: { tone: string; title: string; text: string; children?: ReactNode }) {
  return (
    <div className={`flex flex-col gap-2 rounded-card border p-4 text-center ${tone}`}>
      <p className="font-semibold">{title}</p>
      <p>{text}</p>
      {children}
    </div>
  );
}

function ApprovedDevice({ profiles, isRestaurant }: { profiles: TeamProfile[]; isRestaurant: boolean }) {
  const { language, translate } = useQuorviLanguage();
  const choose = (profile: TeamProfile) => useInvite.setState({ credentialStep: { ...emptyCredentialStep, profile } });
  const copyLink = async () => {
    try {
      await writeClipboardText(window.location.href);
      showNotification(translate("Enlace copiado", "Link copied"));
    } catch {
      showNotification(translate("No se pudo copiar el enlace", "The link could not be copied"), "error");
    }
  };
  const roleOf = (profile: TeamProfile) => {
    if (isRestaurant) return getInviteProfileRoleLabel(profile, language);
    return profile.role === "master" ? translate("Administrador", "Administrator") : translate("Perfil", "Profile");
  };
  return (
    <>
      <Box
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
      {profiles.length ? (
        <ul className="grid grid-cols-2 gap-2 sm:grid-cols-3">
          {profiles.map((profile) => (
            <li key={profile.id}>
              <button
                type="button"
                onClick={() => choose(profile)}
                className="flex w-full flex-col items-center gap-2 rounded-card border border-line bg-surface p-4 hover:border-ink"
              >
                <ProfileAvatar profile={profile} className="size-14 text-title" />
                <span className="w-full truncate font-semibold">{profile.name || "P"}</span>
                <span className="text-muted text-small">{roleOf(profile)}</span>
              </button>
            </li>
          ))}
        </ul>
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

/** Whoever waits at the counter sees the answer without asking for it. */
const ANSWER_CHECK_MS = 4_000;

function WaitingDevice({ invite, isRestaurant }: { invite: ProfileInviteStatus; isRestaurant: boolean }) {
  const { translate } = useQuorviLanguage();
  const { deviceStatus, accessMethod = "", approvalAlreadyRequested, requestId } = invite;
  const isPending = deviceStatus === "pending";
  useEffect(() => {
    if (!isPending) return;
    const timer = setInterval(() => {
      if (!document.hidden) void resolveProfileInviteLink({ silent: true });
    }, ANSWER_CHECK_MS);
    return () => clearInterval(timer);
  }, [isPending]);
  const isRefused = deviceStatus === "rejected" || deviceStatus === "revoked";
  const wasSent =
    !isRefused && (["code", "qr"].includes(accessMethod) || approvalAlreadyRequested || requestId || isPending);
  const place = isRestaurant
    ? translate("este restaurante", "this restaurant")
    : translate("esta tienda", "this store");
  const title = isPending
    ? translate("Solicitud pendiente", "Request pending")
    : isRefused
      ? translate("Acceso no aprobado", "Access not approved")
      : translate("Este dispositivo necesita aprobación", "This device needs approval");
  const text = wasSent
    ? translate(
        "La solicitud ya fue enviada automáticamente al administrador. Revisa el estado cuando te confirmen la aprobación.",
        "The request was sent to the administrator automatically. Check the status after they confirm approval.",
      )
    : translate(
        `El acceso a ${place} se solicita con un código temporal o QR generado por el administrador. Revisa el estado cuando te confirmen la aprobación.`,
        `Access to ${place} requires a temporary code or QR code generated by the administrator. Check the status after they confirm approval.`,
      );
  return (
    <Box
      tone={isRefused ? "border-bad bg-bad-ground text-bad" : "border-warn bg-warn-ground text-warn"}
      title={title}
      text={text}
    >
      <CheckStatusButton />
    </Box>
  );
}

function CheckStatusButton() {
  const { translate } = useQuorviLanguage();
  return (
    <QuorviSecondaryButton onClick={() => resolveProfileInviteLink()} icon={RefreshCw} className="self-center">
      {translate("Revisar estado", "Check status")}
    </QuorviSecondaryButton>
  );
}

function CredentialDialog({ isRestaurant, isVerifying }: { isRestaurant: boolean; isVerifying: boolean }) {
  const { translate } = useQuorviLanguage();
  const step = useInvite(({ credentialStep }) => credentialStep);
  const { profile, isExpired } = step;
  const change = (fields: Partial<CredentialStep>) =>
    useInvite.setState(({ credentialStep }) => ({ credentialStep: { ...credentialStep, ...fields } }));
  const isPassword = profile?.securityMode === "password";
  const label = isPassword ? translate("Contraseña", "Password") : "PIN";
  const masked = { type: "password", required: true, autoComplete: "off" } as const;
  const title = isExpired
    ? translate("Cambiar clave vencida", "Change expired credential")
    : isRestaurant
      ? translate("Entrar con este acceso", "Use this access profile")
      : translate("Entrar al perfil", "Open profile");

  return (
    <QuorviModal
      isOpen={profile !== null}
      onClose={isVerifying ? undefined : closeInviteCredentialDialog}
      title={title}
      maxWidth="sm:max-w-sm"
    >
      <form
        onSubmit={(event) => {
          event.preventDefault();
          void submitInviteCredential();
        }}
        className="flex flex-col gap-4"
      >
        <div className="flex items-center gap-3">
          <Lock size={21} aria-hidden className="shrink-0 text-muted" />
          <div className="min-w-0">
            <p className="truncate font-semibold">
              {profile?.name ||
                (isRestaurant ? translate("Acceso del equipo", "Team access") : translate("Perfil", "Profile"))}
            </p>
            <p className="text-muted text-small">
              {translate(
                "Ingresa la clave asignada. Quorvi la valida de forma segura.",
                "Enter the assigned credential. Quorvi validates it securely.",
              )}
            </p>
          </div>
        </div>
        <QuorviTextField
          {...masked}
          autoFocus
          aria-label={label}
          placeholder={label}
          inputMode={isPassword ? "text" : "numeric"}
          value={step.credential}
          onChange={({ target }) => change({ credential: target.value })}
        />
        {isExpired && (
          <>
            <p className="text-muted">
              {isRestaurant
                ? translate(
                    "La política del restaurante pide cambiar esta clave antes de entrar.",
                    "The restaurant policy requires you to change this credential before continuing.",
                  )
                : translate(
                    "La política del negocio pide cambiar esta clave antes de entrar.",
                    "The business policy requires you to change this credential before continuing.",
                  )}
            </p>
            <QuorviTextField
              {...masked}
              label={translate("Nueva clave", "New credential")}
              value={step.newCredential}
              onChange={({ target }) => change({ newCredential: target.value })}
            />
            <QuorviTextField
              {...masked}
              label={translate("Confirmar nueva clave", "Confirm new credential")}
              value={step.newCredentialConfirm}
              onChange={({ target }) => change({ newCredentialConfirm: target.value })}
            />
          </>
        )}
        {step.error && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {step.error}
          </p>
        )}
        <QuorviPrimaryButton type="submit" loading={isVerifying}>
          {isExpired ? translate("Cambiar y entrar", "Change and continue") : translate("Entrar", "Continue")}
        </QuorviPrimaryButton>
      </form>
    </QuorviModal>
  );
}
