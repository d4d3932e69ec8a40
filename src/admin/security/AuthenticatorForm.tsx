/*
 * Draws both steps of adding an authenticator app: copying the key and typing a code. It holds no
 * state of its own: each change goes through typeCode, which normalizes the text, and the result
 * returns as the field's value. Submitting calls finish, which clears the enrolment on success, so
 * the dialog stops showing this form. After a failure the enrolment stays, and another code can be
 * tried with the same key.
 */
import { isUsableTotpCode } from "../../core/backend/twoStepVerification";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { CopyableText } from "../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { Authenticators } from "./useAuthenticators";

interface AuthenticatorFormProps extends Authenticators {
  /** The key to enter in the authenticator app, which creates its codes from it. */
  secretKey: string;
  showNotification: ShowNotification;
}

/** Shows the new key and asks for the first code that the app creates from it. */
export function AuthenticatorForm(props: AuthenticatorFormProps) {
  const { secretKey, showNotification, enrolment, operation, typeCode, finish, cancel } = props;
  // Both buttons are disabled while an operation runs, so the key can't be cancelled here while
  // its code is being confirmed. The submit button also waits for a usable code, which stops the
  // Enter key as well.
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page, which would lose
        // the key held in memory.
        event.preventDefault();
        // The promise needs no handler here, since the hook catches a failed enrolment and shows
        // it as its error.
        void finish();
      }}
      className="flex flex-col gap-4"
    >
      <div>
        <p className="font-medium text-small">1. Agrega esta clave a tu autenticador</p>
        <p className="text-muted text-small">La clave se muestra una sola vez y no se guarda en Quorvi.</p>
        <CopyableText
          as="div"
          value={secretKey}
          label="Clave MFA"
          showCopyButton
          showNotification={showNotification}
          className="mt-2 w-full justify-between rounded-control border border-line bg-surface-2 py-1 pr-1 pl-3"
          textClassName="select-text break-all font-mono"
        />
      </div>
      <QuorviTextField
        id="mfa-code"
        label="2. Escribe el codigo temporal"
        inputMode="numeric"
        autoComplete="one-time-code"
        maxLength={8}
        value={enrolment.code}
        onChange={(event) => typeCode(event.target.value)}
        inputClassName="tabular-nums tracking-[0.3em]"
      />
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton onClick={cancel} disabled={operation !== ""}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          type="submit"
          disabled={operation !== "" || !isUsableTotpCode(enrolment.code)}
          loading={operation === "finish"}
        >
          Confirmar MFA
        </QuorviPrimaryButton>
      </div>
    </form>
  );
}
