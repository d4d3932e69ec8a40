import { type ReactNode, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviRadioRows } from "../../ui/controls/QuorviRadioRows";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { roundAccountAmount } from "./accountAmounts";
import {
  type CashMovement,
  PAY_OUT_PURPOSES,
  type PayOutPurpose,
  SHORTEST_MOVEMENT_REASON,
  SHORTEST_OVERRIDE_REASON,
} from "./cashShift";
import type { ShiftActions } from "./shiftActions";

interface ShiftDialogProps {
  isBusy: boolean;
  onLeave: () => void;
}

interface DrawerDialogProps extends ShiftDialogProps {
  mode: string;
  title: string;
  name: string;
  submitLabel: string;
  canSubmit?: boolean;
  /** `false` keeps the window with all that was typed. */
  onSubmit: () => Promise<boolean>;
  children: ReactNode;
}

function DrawerDialog({ mode, name, isBusy, onSubmit, onLeave, ...dialog }: DrawerDialogProps) {
  const leave = () => !isBusy && onLeave();
  return (
    <FormDialog
      {...dialog}
      maxWidth="sm:max-w-md"
      mobileFull
      backLayerId={`restaurant:shift:${mode}`}
      backLayerLabel={name}
      backLayerPriority={940}
      isSaving={isBusy}
      hideCloseButton={isBusy}
      onSubmit={async () => {
        if (await onSubmit()) onLeave();
      }}
      onClose={leave}
    />
  );
}

export function OpenShiftDialog({ onOpen, ...props }: ShiftDialogProps & Pick<ShiftActions, "onOpen">) {
  const [openingCash, setOpeningCash] = useState("");
  return (
    <DrawerDialog
      {...props}
      mode="open"
      title="Abrir jornada de caja"
      name="Abrir jornada"
      submitLabel="Confirmar apertura"
      onSubmit={() => onOpen({ openingCash: roundAccountAmount(openingCash) })}
    >
      <CashField label="Efectivo inicial" value={openingCash} onChange={setOpeningCash} />
    </DrawerDialog>
  );
}

const MOVEMENT_TYPES = [
  { value: "pay_in", label: "Entrada" },
  { value: "pay_out", label: "Salida" },
] as const;

interface CashMovementDialogProps extends ShiftDialogProps {
  onRecord: ShiftActions["onRecordCashMovement"];
}

export function CashMovementDialog({ onRecord, ...props }: CashMovementDialogProps) {
  const [movementType, setMovementType] = useState<CashMovement["movementType"]>("pay_in");
  const [amount, setAmount] = useState("");
  const [reason, setReason] = useState("");
  const [isBooked, setIsBooked] = useState(false);
  const [purpose, setPurpose] = useState<PayOutPurpose | "">("");
  const [isChange, setIsChange] = useState(false);
  const isPaidOut = movementType === "pay_out";
  const record = () => {
    const given = isPaidOut ? purpose : isChange && "purchase";
    const details = { ...(given && { purpose: given }), ...(isBooked && { isBooked }) };
    return onRecord({ movementType, amount: roundAccountAmount(amount), reason, ...details });
  };
  return (
    <DrawerDialog
      {...props}
      mode="movement"
      title="Registrar movimiento de caja"
      name="Movimiento de caja"
      submitLabel="Registrar movimiento"
      canSubmit={!isPaidOut || purpose !== ""}
      onSubmit={record}
    >
      <QuorviSegmentedControl
        label="Tipo de movimiento"
        options={MOVEMENT_TYPES}
        value={movementType}
        onChange={setMovementType}
      />
      {isPaidOut && (
        <QuorviRadioRows
          name="pay-out-purpose"
          label="¿Para qué es?"
          value={purpose}
          options={PAY_OUT_PURPOSES}
          onChange={setPurpose}
        />
      )}
      <CashField label="Valor" mustBePositive value={amount} onChange={setAmount} />
      <ReasonField
        label="Motivo"
        placeholder="Ej. cambio adicional o compra urgente de insumos"
        shortest={SHORTEST_MOVEMENT_REASON}
        value={reason}
        onChange={setReason}
      />
      {!isPaidOut && (
        <QuorviCheckbox
          label="Es el vuelto de una compra"
          description="Sobró de lo que salió para un proveedor."
          checked={isChange}
          onChange={({ target }) => setIsChange(target.checked)}
        />
      )}
      <QuorviCheckbox
        label="Ya está en Compras o en Caja y resultados"
        description="Márcalo para que «Efectivo» no cambie dos veces."
        checked={isBooked}
        onChange={({ target }) => setIsBooked(target.checked)}
      />
    </DrawerDialog>
  );
}

interface CloseShiftDialogProps extends ShiftDialogProps, Pick<ShiftActions, "onClose"> {
  expectedCash: number;
  openOrderCount: number;
}

export function CloseShiftDialog({ expectedCash, openOrderCount, onClose, ...props }: CloseShiftDialogProps) {
  /** Undefined until somebody enters the field, since the expected amount can still change. */
  const [typed, setTyped] = useState<string>();
  const [closingNote, setClosingNote] = useState("");
  const [overrideOpenOrders, setOverrideOpenOrders] = useState(false);
  const [overrideReason, setOverrideReason] = useState("");
  const countedCash = typed ?? String(Math.max(0, expectedCash));
  const hasOpenOrders = openOrderCount > 0;
  return (
    <DrawerDialog
      {...props}
      mode="close"
      title="Cerrar jornada de caja"
      name="Cerrar jornada"
      submitLabel="Confirmar cierre"
      canSubmit={!hasOpenOrders || overrideOpenOrders}
      onSubmit={() =>
        onClose({ countedCash: roundAccountAmount(countedCash), closingNote, overrideOpenOrders, overrideReason })
      }
    >
      <p className="flex items-baseline justify-between gap-4 rounded-card bg-surface-2 px-4 py-3">
        <span className="text-muted">Efectivo esperado</span>
        <strong className="text-title tabular-nums">{formatMoney(expectedCash)}</strong>
      </p>
      <CashField
        label="Efectivo contado"
        // A purchase doesn't say that its cash came out of the drawer, and a closed shift takes no more movements.
        hint="¿Pagaste una compra o sacaste dinero de esta caja? Anótalo en «Movimiento» antes de cerrar."
        isProposed
        value={countedCash}
        // From now on the proposed amount stays. Another one would remove the selection, and the first typed digits
        // would follow the old amount.
        onFocus={() => setTyped(countedCash)}
        onChange={setTyped}
      />
      <QuorviTextField
        label="Nota de cierre (opcional)"
        placeholder="Explica diferencias o novedades"
        maxLength={240}
        value={closingNote}
        onChange={({ target }) => setClosingNote(target.value)}
      />
      {hasOpenOrders && (
        <>
          <p role="alert" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
            Hay {openOrderCount} {openOrderCount === 1 ? "pedido operativo abierto" : "pedidos operativos abiertos"}. El
            cierre normal está bloqueado.
          </p>
          <QuorviCheckbox
            label="Cerrar con excepción administrativa"
            description="Solo úsalo si los pedidos deben continuar en el siguiente turno."
            checked={overrideOpenOrders}
            onChange={({ target }) => setOverrideOpenOrders(target.checked)}
          />
          {overrideOpenOrders && (
            <ReasonField
              label="Motivo de la excepción"
              shortest={SHORTEST_OVERRIDE_REASON}
              value={overrideReason}
              onChange={setOverrideReason}
            />
          )}
        </>
      )}
    </DrawerDialog>
  );
}

interface TypedFieldProps {
  label: string;
  value: string;
  onChange: (typed: string) => void;
}

interface CashFieldProps extends TypedFieldProps {
  hint?: string;
  mustBePositive?: boolean;
  isProposed?: boolean;
  onFocus?: () => void;
}

const CashField = ({ onChange, ...field }: CashFieldProps) => (
  <QuorviNumberField {...field} required isMoney allowDecimal onChange={({ target }) => onChange(target.value)} />
);

function ReasonField({ shortest, onChange, ...field }: TypedFieldProps & { shortest: number; placeholder?: string }) {
  const isShort = field.value.trim().length < shortest;
  return (
    <QuorviTextField
      {...field}
      required
      maxLength={240}
      fault={field.value.trim() !== "" && isShort && `Escribe al menos ${shortest} letras.`}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
