import { Lock } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { credentialModes, getCredentialModeLabel, sanitizeCredentialInput } from "../../core/rules/credentials";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { FieldFrame } from "../../ui/controls/FieldFrame";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { runUnlessScanning } from "../../ui/scanner/keyboardReader";
import type { useProfileLock } from "./useProfileLock";

interface ProfilePinPanelProps {
  lock: ReturnType<typeof useProfileLock>;
  onForgotten: () => void;
}

/** Asks for a profile's PIN or password. A PIN is checked with its last digit: at the counter nobody presses "Entrar". */
export function ProfilePinPanel({ lock, onForgotten }: ProfilePinPanelProps) {
  const { translate } = useQuorviLanguage();
  const { request, credential, mode, isWrong, isChecking } = lock;
  const isPassword = mode === "password";
  const { inputMode, maxLength } = credentialModes[mode];

  const type = (text: string) => {
    const typed = sanitizeCredentialInput(text, mode);
    lock.setCredential(typed);
    if (!isPassword && typed.length === maxLength) runUnlessScanning(() => void lock.submit(typed));
  };

  return (
    <QuorviModal
      isOpen={request !== null}
      onClose={isChecking ? undefined : lock.close}
      title={translate(`Ingrese ${getCredentialModeLabel(mode)}`, isPassword ? "Enter password" : "Enter PIN")}
      maxWidth="sm:max-w-xs"
    >
      <CheckedForm onSubmit={() => lock.submit()} className="flex flex-col items-center gap-4">
        <Lock size={28} aria-hidden className="text-muted" />
        {request?.isOwnerReset && (
          <p className="text-center text-muted">
            {translate(
              "Crea un nuevo PIN matriz después de validar tu cuenta con Google.",
              "Create a new owner PIN after verifying your account with Google.",
            )}
          </p>
        )}
        <FieldFrame className="w-full">
          <input
            // biome-ignore lint/a11y/noAutofocus: the dialog opens to have this typed
            autoFocus
            required
            type="password"
            aria-label={translate("Clave del perfil", "Profile credential")}
            aria-invalid={isWrong}
            autoComplete="off"
            inputMode={inputMode}
            maxLength={maxLength}
            placeholder={isPassword ? translate("Contraseña", "Password") : "••••"}
            value={credential}
            readOnly={isChecking}
            onChange={({ target }) => type(target.value)}
            className={`h-14 w-full rounded-control border bg-surface text-center font-semibold text-title tracking-[0.3em] focus:outline-2 focus:-outline-offset-1 focus:outline-ink ${isWrong ? "border-bad text-bad" : "border-line"}`}
          />
        </FieldFrame>
        <QuorviPrimaryButton type="submit" loading={isChecking} className={`w-full ${isWrong ? "quorvi-shake" : ""}`}>
          {request?.isOwnerReset ? translate("Guardar PIN", "Save PIN") : translate("Entrar", "Continue")}
        </QuorviPrimaryButton>
        {!request?.isOwnerReset && (
          <button type="button" onClick={onForgotten} className="min-h-11 text-muted underline underline-offset-2">
            {translate("Olvidé mi PIN", "I forgot my PIN")}
          </button>
        )}
      </CheckedForm>
    </QuorviModal>
  );
}
