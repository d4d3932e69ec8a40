/*
 * Collects a telephone number, an event and a declaration of consent, and hands them to the
 * `sendTest` of the shared `notifications` object. That object decides through `dialog` whether
 * the form shows, while the typed fields live in this component's own state. Submitting stays
 * blocked until the number is long enough, consent is ticked and the chosen event is switched on.
 */
import { useState } from "react";
import { digitsOnly } from "../../core/rules/text";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { numberDigits, type WhatsappEvent } from "./notificationEvents";
import type { WhatsappNotifications } from "./useWhatsappNotifications";

interface TestDialogProps {
  notifications: WhatsappNotifications;
  events: readonly WhatsappEvent[];
}

/**
 * Sends a notice to somebody who has agreed to receive a test. What was typed is kept when the dialog closes, until a
 * test was sent.
 */
export function TestDialog({ notifications, events }: TestDialogProps) {
  const { dialog, busy, preferences, closeDialog, sendTest } = notifications;
  // Holds digits only, at most 15, because each change is stripped and cut before it is stored.
  // "+57 300" becomes "57300", whose 5 digits are below the 8 needed to submit.
  const [phone, setPhone] = useState("");
  // This id is in both the store's and the restaurant's list, so the select has a matching option
  // from the start.
  const [eventType, setEventType] = useState("order_created");
  const [isAllowed, setAllowed] = useState(false);
  // The component stays mounted while closed, which is what keeps the fields. Mounting it only for
  // "test" would lose them, and returning before the hooks above would break their order.
  if (dialog !== "test") return null;
  // An event that is missing from `enabledEvents` counts as off.
  const isEventOn = preferences.enabledEvents[eventType] === true;
  // Leaves the event as chosen, so that another test of it needs just a number and fresh consent.
  const forget = () => {
    setPhone("");
    setAllowed(false);
  };
  return (
    <FormDialog
      title="Enviar notificación de prueba"
      // Lower than the lists of the fields, so that "back" closes those first.
      backLayerPriority={970}
      submitLabel="Poner prueba en cola"
      cancelLabel=""
      canSubmit={phone.length >= numberDigits.fewest && isAllowed && isEventOn}
      isSaving={busy === "test"}
      onClose={closeDialog}
      onSubmit={() => sendTest({ to: phone, eventType, testConsentAccepted: isAllowed }, forget)}
    >
      <QuorviTextField
        label="Número con indicativo del país"
        type="tel"
        inputMode="tel"
        autoComplete="off"
        placeholder="573001234567"
        value={phone}
        onChange={({ target }) => setPhone(digitsOnly(target.value).slice(0, numberDigits.most))}
      />
      <LabelledField label="Evento">
        <QuorviSelect
          ariaLabel="Evento"
          modalTitle="Evento"
          value={eventType}
          options={events.map(({ id, label }) => ({ value: id, label }))}
          onChange={setEventType}
        />
      </LabelledField>
      <QuorviCheckbox
        label="Confirmo que controlo este número o tengo autorización para recibir una prueba operativa."
        checked={isAllowed}
        onChange={({ target }) => setAllowed(target.checked)}
      />
      {!isEventOn && (
        <p className="rounded-control bg-warn-ground p-3 text-warn">Activa y guarda este evento antes de probarlo.</p>
      )}
    </FormDialog>
  );
}
