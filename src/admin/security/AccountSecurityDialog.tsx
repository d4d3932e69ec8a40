/*
 * Lets a person add and remove the authenticator apps that protect an account. The hook owns the
 * enrolment, the running operation and the last error, and the dialog hands them to the status,
 * the list and the form. Pressing the main button requests a key, and its arrival replaces the
 * button with the form. Confirming or cancelling clears the key, which brings the button back.
 */
import { Shield, ShieldAlert, ShieldCheck } from "lucide-react";
import { isAuthUserReady } from "../../core/backend/twoStepVerification";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ShowNotification } from "../../ui/feedback/notification";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { AuthenticatorForm } from "./AuthenticatorForm";
import { type Authenticators, useAuthenticators } from "./useAuthenticators";

interface AccountSecurityDialogProps {
  /** The signed-in user. On a device that started without a network, this is only what the device remembers. */
  user: unknown;
  /**
   * Used for finished additions and removals, and by the field that copies the key. Failures of
   * the hook's operations appear in the dialog's own alert instead.
   */
  showNotification: ShowNotification;
  onClose: () => void;
}

const TITLE = "Seguridad de la cuenta";

/**
 * Adds a second factor to signing in with Google: the changing code of an authenticator app. Closing the dialog
 * discards a key that isn't confirmed yet.
 */
export function AccountSecurityDialog({ user, showNotification, onClose }: AccountSecurityDialogProps) {
  const authenticators = useAuthenticators(user, showNotification);
  // An empty operation means that nothing is running. Any other value disables the main button,
  // but only "begin" shows it as loading: while the app with id "f1" is being removed, the button
  // is disabled without a loading state.
  const { enrolment, factors, operation, error } = authenticators;
  const isReady = isAuthUserReady(user);
  // isOpen is always set, so the dialog shows for as long as the parent renders it. The
  // unconfirmed key lives in the hook's state and is dropped when the parent unmounts this
  // component after onClose. Hiding the dialog without unmounting it would keep the key.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={TITLE}
      maxWidth="sm:max-w-lg"
      backLayerId="admin:account-security"
      backLayerLabel={TITLE}
      backLayerPriority={920}
    >
      <div data-quorvi-account-security="totp" className="flex flex-col gap-4">
        <ProtectionStatus isReady={isReady} isProtected={factors.length > 0} />
        {factors.length > 0 && <AuthenticatorList {...authenticators} />}
        {enrolment.secret ? (
          <AuthenticatorForm
            {...authenticators}
            secretKey={enrolment.secret.secretKey}
            showNotification={showNotification}
          />
        ) : (
          <QuorviPrimaryButton
            onClick={authenticators.begin}
            disabled={!isReady || operation !== ""}
            loading={operation === "begin"}
          >
            {describeStart(isReady, factors.length > 0)}
          </QuorviPrimaryButton>
        )}
        {error && (
          <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
            {error}
          </p>
        )}
      </div>
    </QuorviModal>
  );
}

function describeStart(isReady: boolean, isProtected: boolean): string {
  if (!isReady) return "Esperando sesion segura";
  return isProtected ? "Agregar otro autenticador" : "Activar con autenticador";
}

const WHY = "Protege la cuenta aunque la sesion de Google o la contrasena del correo sean comprometidas.";

const STATUSES = {
  waiting: {
    Icon: Shield,
    tone: "bg-surface-2 text-muted",
    title: "Preparando seguridad de la cuenta",
    text: "Espera un momento mientras Quorvi confirma la sesion segura.",
  },
  open: { Icon: ShieldAlert, tone: "bg-warn-ground text-warn", title: "MFA TOTP pendiente", text: WHY },
  protected: { Icon: ShieldCheck, tone: "bg-good-ground text-good", title: "MFA TOTP activo", text: WHY },
};

function ProtectionStatus({ isReady, isProtected }: { isReady: boolean; isProtected: boolean }) {
  // Readiness is tested first: an account with a registered app still shows "waiting" until its
  // session is confirmed, because the factors alone don't prove a usable sign-in.
  const { Icon, tone, title, text } = STATUSES[!isReady ? "waiting" : isProtected ? "protected" : "open"];
  return (
    <div className={`flex gap-3 rounded-card p-4 ${tone}`}>
      <Icon size={21} strokeWidth={1.8} aria-hidden className="shrink-0" />
      <div className="min-w-0">
        <p className="font-semibold">{title}</p>
        <p className="text-ink text-small">{text}</p>
      </div>
    </div>
  );
}

/**
 * Removing takes two presses on the same row: the first marks it and changes the label, the second
 * removes it. There is one mark for the whole list, so pressing "a", then "b", then "a" again only
 * marks "a" anew. A failed removal keeps the mark, and the next press on that row tries again at
 * once.
 */
function AuthenticatorList({ factors, operation, markedForRemoval, remove }: Authenticators) {
  return (
    <ul className="flex flex-col divide-y divide-line">
      {factors.map(({ uid, displayName }) => (
        <li key={uid} className="flex flex-wrap items-center gap-x-4 gap-y-3 py-3 first:pt-0 last:pb-0">
          <div className="min-w-48 flex-1">
            <p className="font-semibold">{displayName || "Quorvi Authenticator"}</p>
            <p className="text-muted text-small">Aplicacion autenticadora registrada</p>
          </div>
          <QuorviSecondaryButton onClick={() => remove(uid)} disabled={operation !== ""} loading={operation === uid}>
            {markedForRemoval === uid ? "Confirmar retiro" : "Retirar"}
          </QuorviSecondaryButton>
        </li>
      ))}
    </ul>
  );
}
