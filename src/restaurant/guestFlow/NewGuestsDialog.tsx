/*
 * Collects the details of one group in a form and hands them to flow.create, as a reservation or
 * as an entry of the waiting list. The kind decides whether a day and time or an estimated wait is
 * asked for, but the whole form is sent either way, with the fields that aren't shown at their
 * starting values. All fields live in one state object, which is changed by small patches. One
 * action id lasts as long as the dialog, so saving again after a failure repeats the same action.
 */
import { useState } from "react";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import type { GuestFlowKind } from "../guest/guestFlow";
import { createActionId } from "../operations/ownActions";
import type { GuestFlow, NewGuests } from "./guestFlowActions";

/**
 * Day and time start empty, so that whoever reserves has to choose them: both fields are required.
 */
const emptyForm: NewGuests = {
  guestDisplayName: "",
  guestPhone: "",
  partySize: 2,
  serviceDate: "",
  serviceTime: "",
  quotedWaitMinutes: 0,
  referenceCode: "",
  note: "",
};

interface NewGuestsDialogProps {
  kind: GuestFlowKind;
  quotedWaitMinutes: number;
  /**
   * The earliest day that can be reserved. Just after midnight this is still the date of the
   * evening before.
   */
  today: string;
  flow: GuestFlow;
  onClose: () => void;
}

/** Writes down who reserves by telephone, or who has come without a reservation. */
export function NewGuestsDialog({ kind, quotedWaitMinutes, today, flow, onClose }: NewGuestsDialogProps) {
  // The quoted wait is read once, on opening; a later change of the setting doesn't overwrite what
  // is being typed.
  const [form, setForm] = useState({ ...emptyForm, quotedWaitMinutes });
  // Made by the initializer of the state and not in save: a new id for each attempt could enter
  // the same group twice when only the answer was lost.
  const [actionId] = useState(() => createActionId("guest-flow-create"));
  // Builds on the latest state and not on that of the render, so two changes in quick succession
  // both survive.
  const change = (patch: Partial<NewGuests>) => setForm((before) => ({ ...before, ...patch }));
  // Props for a text field bound to one key of the form. Only keys with text are allowed, because
  // an input yields a string and partySize has to stay a number.
  const text = (name: "guestDisplayName" | "guestPhone" | "referenceCode" | "note" | "serviceTime") => ({
    value: form[name],
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  });
  const isWaiting = kind === "waitlist";
  const save = async () => {
    // A falsy result leaves the dialog open with everything that was typed, ready to be corrected
    // and sent again.
    if (await flow.create(kind, form, actionId)) onClose();
  };
  return (
    <SavingFormDialog
      title={isWaiting ? "Agregar a lista de espera" : "Nueva reserva"}
      mobileFull
      backLayerId="restaurant:guest-flow:create"
      backLayerPriority={950}
      save={save}
      onClose={onClose}
    >
      <QuorviTextField
        label="Nombre para identificar el grupo"
        required
        autoFocus
        maxLength={80}
        autoComplete="off"
        {...text("guestDisplayName")}
      />
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <BoundedNumberField
          label="Personas"
          min={1}
          max={50}
          value={form.partySize}
          onChange={(partySize) => change({ partySize })}
        />
        <QuorviTextField
          label="Código de avisador"
          placeholder="Ej. 24"
          maxLength={24}
          autoComplete="off"
          {...text("referenceCode")}
        />
      </div>
      <QuorviTextField label="Teléfono opcional" type="tel" maxLength={30} autoComplete="off" {...text("guestPhone")} />
      {isWaiting ? (
        <BoundedNumberField
          label="Espera estimada (min)"
          min={0}
          max={360}
          value={form.quotedWaitMinutes}
          onChange={(minutes) => change({ quotedWaitMinutes: minutes })}
        />
      ) : (
        <div className="quorvi-field-row grid grid-cols-2 gap-3">
          <LabelledField label="Fecha">
            <QuorviDateField
              required
              clearable={false}
              modalTitle="Fecha"
              placeholder="Elige el día"
              min={today}
              value={form.serviceDate}
              onChange={(serviceDate) => change({ serviceDate })}
            />
          </LabelledField>
          <QuorviTextField label="Hora" type="time" required {...text("serviceTime")} />
        </div>
      )}
      <QuorviTextArea label="Nota interna" rows={3} maxLength={240} {...text("note")} />
    </SavingFormDialog>
  );
}
