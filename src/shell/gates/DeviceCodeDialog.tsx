/*
 * Asks for the store's code, then for a name, and sends both as one access request. The step, the
 * texts and the busy flags live in the shared access dialog state, so StaffAccess can lock this
 * same window while it redeems a scanned QR. One submit handler serves both steps: the first
 * submit moves from code to name, the second calls requestDeviceAccessWithCode. Success closes the
 * dialog, while a failure leaves it open on the name step with the message.
 */
import { QrCode } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ACCESS_CODE_LENGTH } from "../access/accessCode";
import { closeAccessDialog, useAccessDialog } from "../access/accessDialog";
import { requestDeviceAccessWithCode } from "../access/deviceAccess";
import { AccessCodeFields } from "./AccessCodeFields";

/**
 * Counted after trimming: " A " gives 1 and puts a fault on the name field, "Al" gives 2 and
 * doesn't. The limit acts through that fault; submit doesn't check it again.
 */
const SHORTEST_NAME = 2;

/** How a member of the staff enters with a device of their own: first the store's code, then who is asking. */
export function DeviceCodeDialog({ onScan }: { onScan: () => void }) {
  const { translate } = useQuorviLanguage();
  const { step, code, requesterName, isRequesting, error, isScanRunning, scanError } = useAccessDialog();
  const change = useAccessDialog.setState;
  const isCodeStep = step === "code";
  // Either kind of entry locks the whole dialog: a code request started here, or a QR that
  // StaffAccess is redeeming.
  const isBusy = isRequesting || isScanRunning;

  const submit = async () => {
    if (isBusy) return;
    if (isCodeStep) {
      // Nothing is sent yet, so only the length is judged. A code that is refused later shows its
      // error on the name step, and the back button leads here again. The number in the message is
      // written out by hand and must follow ACCESS_CODE_LENGTH in both languages.
      if (code.length === ACCESS_CODE_LENGTH) change({ step: "name", error: "" });
      else change({ error: translate("Ingresa el código de 6 caracteres.", "Enter the 6-character code.") });
      return;
    }
    change({ isRequesting: true, error: "" });
    try {
      await requestDeviceAccessWithCode(code, requesterName.trim());
      closeAccessDialog();
    } catch (failure) {
      // The flag has to be taken back here, or the buttons would stay disabled and no second try
      // could be made. The code and the name are kept.
      change({ isRequesting: false, error: failure instanceof Error ? failure.message : String(failure) });
    }
  };

  const title = isCodeStep
    ? translate("Iniciar en cuenta creada", "Sign in to an existing store")
    : translate("Escribe tu nombre", "Enter your name");

  return (
    <QuorviModal
      isOpen
      onClose={() => {
        // A request under way can't be called back from here, so the window stays until it has
        // succeeded or failed.
        if (!isBusy) closeAccessDialog();
      }}
      title={title}
      maxWidth="sm:max-w-sm"
      zIndex="z-[700]"
    >
      <CheckedForm onSubmit={submit} className="flex flex-col gap-4">
        {isCodeStep ? (
          <>
            <p className="text-muted">
              {translate(
                "Ingresa el código temporal que te compartió el administrador de la tienda.",
                "Enter the temporary code provided by the store administrator.",
              )}
            </p>
            <AccessCodeFields code={code} onChange={(next) => change({ code: next, error: "" })} />
            <QuorviSecondaryButton onClick={onScan} loading={isScanRunning} disabled={isBusy} icon={QrCode}>
              {translate("Escanear QR", "Scan QR code")}
            </QuorviSecondaryButton>
          </>
        ) : (
          <>
            <p className="text-muted">
              {translate(
                "El administrador verá este nombre para saber a quién aprobar.",
                "The administrator will see this name when approving your access.",
              )}
            </p>
            <QuorviTextField
              autoFocus
              label={translate("Tu nombre", "Your name")}
              fault={
                requesterName.trim().length < SHORTEST_NAME &&
                translate(
                  "Escribe tu nombre para que el administrador pueda aprobarte.",
                  "Enter your name so the administrator can approve your access.",
                )
              }
              placeholder={translate("Ej.: Laura Gómez", "Example: Laura Gómez")}
              autoComplete="name"
              value={requesterName}
              onChange={({ target }) => change({ requesterName: target.value, error: "" })}
            />
          </>
        )}
        {isCodeStep && <Problem text={scanError} />}
        <Problem text={error} />
        <div className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton
            onClick={isCodeStep ? closeAccessDialog : () => change({ step: "code", error: "" })}
            disabled={isBusy}
          >
            {isCodeStep ? translate("Cancelar", "Cancel") : translate("Atrás", "Back")}
          </QuorviSecondaryButton>
          <QuorviPrimaryButton type="submit" loading={isRequesting} disabled={isBusy}>
            {isCodeStep ? translate("Continuar", "Continue") : translate("Enviar", "Send request")}
          </QuorviPrimaryButton>
        </div>
      </CheckedForm>
    </QuorviModal>
  );
}

/**
 * An empty text is returned as it is, and React draws nothing for it, so callers can pass their
 * error without a condition. The alert role lets screen readers announce a message when it
 * appears.
 */
function Problem({ text }: { text: string }) {
  return (
    text && (
      <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
        {text}
      </p>
    )
  );
}
