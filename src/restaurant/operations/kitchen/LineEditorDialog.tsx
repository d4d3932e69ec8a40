/*
 * Holds the three windows that a line can open: configure, missing and remove. LineEditorDialog
 * picks one by the dialog's mode, and each wraps its fields in ChangeDialog, which gets the action
 * to run on submit. What is typed stays in the window's own state until then. Configure and
 * missing change the line through onLineUpdate, while remove calls onRemoveMissingLine. They can
 * share one id because only one of them is drawn at a time.
 */
import { useState } from "react";
import { BoundedNumberField } from "../../../ui/controls/BoundedNumberField";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviTextArea, QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { describePaidBeyond } from "../../account/restaurantAccount";
import { KITCHEN_COURSES } from "../../kitchen/kitchenLines";
import { NOTICE } from "../BoardNotices";
import type { BoardDialog, CardPartProps } from "../boardView";
import { ChangeDialog } from "../ChangeDialog";

interface LineEditorDialogProps extends Omit<CardPartProps, "order"> {
  /**
   * Extract leaves only the variant named "line", so mode, order and line can be read without a
   * further check.
   */
  dialog: Extract<BoardDialog, { name: "line" }>;
  onClose: () => void;
}

/** Asks where and how a line is prepared, why it can't be, or whether it leaves the order. */
export function LineEditorDialog(props: LineEditorDialogProps) {
  // Remove and missing are named, and configure is what remains. A fourth mode would open the
  // configure window unless it gets a branch here.
  if (props.dialog.mode === "remove") return <RemoveDialog {...props} />;
  return props.dialog.mode === "missing" ? <MissingDialog {...props} /> : <ConfigureDialog {...props} />;
}

/**
 * Submits all five fields, changed or not: if only the target time goes from 10 to 15, station,
 * course, seat and note are sent along as the form holds them.
 */
function ConfigureDialog({ dialog, view, isUpdating, onClose }: LineEditorDialogProps) {
  const { order, line } = dialog;
  const { stationId, courseId, seatLabel, prepMinutes, note } = line.kitchen;
  // Filled once, when the window opens. Later changes of the line don't reach the form, so they
  // can't overwrite what somebody is typing. String() makes the course a plain string, as the form
  // has to hold whatever the select hands back.
  const [form, setForm] = useState({ stationId, courseId: String(courseId), seatLabel, prepMinutes, note });
  // Builds on the form of the current drawing, so fields that change together belong in one call;
  // a second call in the same event would undo the first.
  const change = (fields: Partial<typeof form>) => setForm({ ...form, ...fields });
  return (
    <ChangeDialog
      id="line-editor"
      title="Configurar artículo"
      maxWidth="sm:max-w-2xl"
      submitLabel="Guardar configuración"
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onLineUpdate?.(order, line, "configure", form)}
      onClose={onClose}
    >
      <DishName line={line} />
      <div className="quorvi-field-row grid gap-3 sm:grid-cols-2">
        <LabelledField label="Estación">
          <QuorviSelect
            ariaLabel="Estación"
            modalTitle="Estación"
            value={form.stationId}
            options={view.stations.map(({ id, label }) => ({ value: id, label }))}
            onChange={(chosen) => change({ stationId: chosen })}
          />
        </LabelledField>
        <LabelledField label="Curso">
          <QuorviSelect
            ariaLabel="Curso"
            modalTitle="Curso"
            value={form.courseId}
            options={KITCHEN_COURSES.map(({ id, label }) => ({ value: id, label }))}
            onChange={(chosen) => change({ courseId: chosen })}
          />
        </LabelledField>
      </div>
      <div className="quorvi-field-row grid gap-3 sm:grid-cols-2">
        <QuorviTextField
          label="Asiento / comensal"
          value={form.seatLabel}
          onChange={(event) => change({ seatLabel: event.target.value })}
          maxLength={40}
        />
        <BoundedNumberField
          label="Tiempo objetivo (min)"
          isProposed
          value={form.prepMinutes}
          min={1}
          max={180}
          onChange={(minutes) => change({ prepMinutes: minutes })}
        />
      </div>
      <QuorviTextArea
        label="Nota de cocina"
        rows={3}
        value={form.note}
        onChange={(event) => change({ note: event.target.value })}
        maxLength={240}
      />
    </ChangeDialog>
  );
}

/**
 * Uses the same onLineUpdate as the simple steps, with the reason as an additional field.
 */
function MissingDialog({ dialog, view, isUpdating, onClose }: LineEditorDialogProps) {
  const { order, line } = dialog;
  // Starts empty, and the field is required, so a reason has to be entered before the form can be
  // submitted.
  const [missingReason, setMissingReason] = useState("");
  return (
    <ChangeDialog
      id="line-editor"
      title="Registrar faltante"
      maxWidth="sm:max-w-2xl"
      submitLabel="Confirmar faltante"
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onLineUpdate?.(order, line, "missing", { missingReason })}
      onClose={onClose}
    >
      <DishName line={line} />
      <QuorviTextField
        label="Motivo del faltante"
        placeholder="Ej. Ingrediente agotado"
        value={missingReason}
        onChange={(event) => setMissingReason(event.target.value)}
        maxLength={160}
        required
        autoFocus
      />
    </ChangeDialog>
  );
}

/** Removes a dish that ran out. Otherwise its order could only be finished by pretending, or voided as a whole. */
function RemoveDialog({ dialog, view, isUpdating, onClose }: LineEditorDialogProps) {
  // The line leaves the order here instead of changing its state, which is why this window doesn't
  // use onLineUpdate.
  const { order, line } = dialog;
  // Worked out from the order as it is before the removal and from the amount that the line takes
  // with it. The result opens the sentence of the notice below, so it has to read on into a comma;
  // an empty one leaves the notice out.
  const paid = describePaidBeyond(order, line.subtotal);
  return (
    <ChangeDialog
      id="line-editor"
      title="Retirar artículo"
      submitLabel="Retirar del pedido"
      cancelLabel="Conservar"
      isDangerous
      isUpdating={isUpdating}
      onSubmit={() => view.actions.onRemoveMissingLine?.(order, line)}
      onClose={onClose}
    >
      <DishName line={line} />
      <p>Sale del pedido y de su cuenta. Avísale a quien lo pidió.</p>
      {paid && (
        <p className={NOTICE}>
          {paid}, y retirarlo no devuelve el dinero: después, reversa esa parte del pago en la cuenta.
        </p>
      )}
    </ChangeDialog>
  );
}

/**
 * Shared by the three windows, so that each names the dish in the same way, such as "2 × " and its
 * name.
 */
function DishName({ line }: Pick<LineEditorDialogProps["dialog"], "line">) {
  return (
    <p className="font-semibold text-title">
      {line.quantity} × {line.name}
    </p>
  );
}
