/*
 * Renders the two windows of a reservation from the state of its parent: the form while there is a
 * request, and the result while there is an answer. After a failed send both are open, and the
 * result lies above the form by its z-index (770 over 760) and its back-layer priority (1050 over
 * 1040). No state is kept here: each entry goes up as a patch through onChange and comes back in a
 * new request.
 */
import { CircleCheck } from "lucide-react";
import type { CSSProperties } from "react";
import { isPhoneCutShort } from "../../../core/rules/text";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { ReservationAnswer, ReservationRequest } from "./reservationRequest";

interface ReservationWindowsProps {
  /**
   * Absent while no form is open. The answer may still be on show then, as it is after a
   * successful send.
   */
  request?: ReservationRequest;
  /**
   * Absent until a send has ended. Success and failure are told apart by the key that is present,
   * not by a flag.
   */
  answer?: ReservationAnswer;
  isSending: boolean;
  themeStyle: CSSProperties;
  /**
   * Takes only the fields that changed, such as { partySize: 4 }; the parent merges them into the
   * request.
   */
  onChange: (patch: Partial<ReservationRequest>) => void;
  onSend: () => void;
  /**
   * Closes the result alone. After a failure the form beneath it stays filled in for another try.
   */
  onAnswerRead: () => void;
  onClose: () => void;
}

/** The form to ask for a table, and over it the window with the result. */
export default function ReservationWindows(props: ReservationWindowsProps) {
  const { request, answer, themeStyle, onAnswerRead } = props;
  // Spread into both windows, so that they share one panel style and one overlay class.
  const look = { panelStyle: themeStyle, overlayClassName: "quorvi-public-catalog-modal" };
  // Empty without an answer and after a success. The title depends on it, so a fault needs some
  // text for the window to be titled as a failure.
  const fault = answer && "fault" in answer ? answer.fault : "";
  return (
    <>
      {request && <RequestForm {...props} request={request} look={look} />}
      {answer && (
        <QuorviModal
          {...look}
          isOpen
          onClose={onAnswerRead}
          title={fault ? "No se pudo reservar" : "Solicitud recibida"}
          maxWidth="sm:max-w-sm"
          zIndex="z-770"
          backLayerId="public-catalog:reservation-answer"
          backLayerPriority={1_050}
          bodyClassName="flex flex-col gap-4"
        >
          {"referenceCode" in answer ? (
            <div className="flex gap-3">
              <CircleCheck size={24} aria-hidden className="shrink-0 text-good" />
              <p>
                Tu solicitud quedó registrada con el código <strong>{answer.referenceCode}</strong>. El restaurante debe
                confirmarla.
              </p>
            </div>
          ) : (
            <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
              {fault}
            </p>
          )}
          <QuorviPrimaryButton onClick={onAnswerRead} className="w-full">
            Entendido
          </QuorviPrimaryButton>
        </QuorviModal>
      )}
    </>
  );
}

interface RequestFormProps extends ReservationWindowsProps {
  /**
   * Narrows the optional request of the inherited props. The form is rendered only when there is
   * one, so its fields read it without a check.
   */
  request: ReservationRequest;
  look: object;
}

/**
 * Label of the checkbox that sets privacyConsent. The form can be submitted only while that is
 * true.
 */
const CONSENT =
  "Autorizo usar estos datos únicamente para gestionar y contactar sobre esta reserva. No acepto marketing ni creo un historial de preferencias.";

/**
 * The fields are controlled, so they show exactly what the request holds. A phone number that is
 * cut short puts a fault on its field, which also holds back the sending: "300555" stays here,
 * while "3005551" goes out.
 */
function RequestForm({ request, look, isSending, onChange, onSend, onClose }: RequestFormProps) {
  // Builds the props that the four text fields share. The name serves both to read the value and
  // as the key of the patch: text("serviceDate") shows request.serviceDate and reports {
  // serviceDate: "2026-03-07" }. Only fields that hold strings are admitted, because an input
  // reports a string; partySize and privacyConsent have handlers of their own.
  const text = (name: "guestDisplayName" | "guestPhone" | "serviceDate" | "serviceTime") => ({
    required: true,
    value: request[name],
    onChange: ({ target }: { target: { value: string } }) => onChange({ [name]: target.value }),
  });
  return (
    <FormDialog
      {...look}
      title="Solicitar reserva"
      submitLabel="Solicitar reserva"
      maxWidth="sm:max-w-md"
      zIndex="z-760"
      allowTouchScroll
      backLayerId="public-catalog:reservation"
      backLayerPriority={1_040}
      canSubmit={request.privacyConsent}
      isSaving={isSending}
      onSubmit={onSend}
      onClose={onClose}
    >
      <QuorviTextField
        label="Nombre para la reserva"
        autoFocus
        autoComplete="name"
        maxLength={80}
        {...text("guestDisplayName")}
      />
      <QuorviTextField
        label="Teléfono de contacto"
        type="tel"
        autoComplete="tel"
        maxLength={30}
        fault={isPhoneCutShort(request.guestPhone) && "Escribe el teléfono completo."}
        {...text("guestPhone")}
      />
      <BoundedNumberField
        label="Personas"
        min={1}
        max={50}
        value={request.partySize}
        onChange={(partySize) => onChange({ partySize })}
      />
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <QuorviTextField label="Fecha" type="date" {...text("serviceDate")} />
        <QuorviTextField label="Hora" type="time" {...text("serviceTime")} />
      </div>
      <QuorviCheckbox
        label={CONSENT}
        checked={request.privacyConsent}
        onChange={({ target }) => onChange({ privacyConsent: target.checked })}
      />
      <p className="text-muted text-small">
        La solicitud queda pendiente de confirmación. No se realiza ningún cobro en este paso.
      </p>
    </FormDialog>
  );
}
