/*
 * Draws a form in a modal that takes a one-time code and reports typing, submitting and closing
 * through callbacks. The code, the busy flag and the error come back in as props, so typed text
 * stays in the field only if the caller passes the new code. While busy is true both buttons are
 * disabled and requests to close are dropped.
 */
import type { FormEvent } from "react";
import { useQuorviLanguage } from "../core/preferences/QuorviLanguageProvider";
import { digitsOnly } from "../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "./controls/QuorviButtons";
import { QuorviModal } from "./modal/QuorviModal";

interface TwoStepVerificationDialogProps {
  isOpen?: boolean;
  code?: string;
  busy?: boolean;
  /**
   * An empty string means no error: the field is then marked valid and no alert is drawn.
   */
  error?: string;
  onCodeChange: (text: string) => void;
  /**
   * Gets the raw form event. The dialog doesn't prevent the browser's own submission, so the
   * caller has to.
   */
  onSubmit: (event: FormEvent<HTMLFormElement>) => void;
  onClose: () => void;
}

/**
 * The least length of digitsOnly(code) that enables the submit button. The field takes up to 8
 * characters, so this is no limit on typing.
 */
const CODE_DIGITS = 6;

/** Asks for the authenticator app's code. Its caller keeps everything, also while the cloud checks the code. */
export function TwoStepVerificationDialog({
  isOpen = false,
  code = "",
  busy = false,
  error = "",
  onCodeChange,
  onSubmit,
  onClose,
}: TwoStepVerificationDialogProps) {
  const { translate } = useQuorviLanguage();
  // Both the modal and the cancel button close through here, so neither can take the dialog away
  // while a check is running.
  const close = () => {
    if (!busy) onClose();
  };
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={close}
      title={translate("Verificación en dos pasos", "Two-step verification")}
      maxWidth="sm:max-w-sm"
      zIndex="z-[900]"
    >
      <form data-quorvi-mfa-challenge="totp" onSubmit={onSubmit} className="flex flex-col gap-4">
        <p className="text-muted">
          {translate(
            "Escribe el código temporal de tu aplicación autenticadora. El código no se guarda en Quorvi.",
            "Enter the temporary code from your authenticator app. Quorvi does not store this code.",
          )}
        </p>
        <input
          // biome-ignore lint/a11y/noAutofocus: the dialog opens to have this typed
          autoFocus
          aria-label={translate("Código temporal", "Temporary code")}
          aria-invalid={error !== ""}
          inputMode="numeric"
          autoComplete="one-time-code"
          maxLength={8}
          value={code}
          onChange={(event) => onCodeChange(event.target.value)}
          className="h-14 w-full rounded-control border border-line bg-surface text-center font-semibold text-title tabular-nums tracking-[0.3em] focus:outline-2 focus:-outline-offset-1 focus:outline-ink"
        />
        {error && (
          <p role="alert" className="text-bad">
            {error}
          </p>
        )}
        <div className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton onClick={close} disabled={busy}>
            {translate("Cancelar", "Cancel")}
          </QuorviSecondaryButton>
          <QuorviPrimaryButton type="submit" loading={busy} disabled={busy || digitsOnly(code).length < CODE_DIGITS}>
            {translate("Verificar", "Verify")}
          </QuorviPrimaryButton>
        </div>
      </form>
    </QuorviModal>
  );
}
