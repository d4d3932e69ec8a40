import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { toText } from "../../core/rules/text";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea, QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { AccountDistribution } from "./accountActionTypes";
import { createTargetId, getCheckName, roundAccountAmount, toAmountText } from "./accountAmounts";
import { DISCOUNT_TOO_HIGH, isDiscountTooHigh } from "./discountLimit";
import { readProportion } from "./divideAccount";
import {
  DIVISION_IS_FINAL,
  hasActivePayments,
  RESTAURANT_SPLIT_STRATEGIES,
  type RestaurantAccount,
  readSplitStrategy,
} from "./restaurantAccount";

interface SplitFormProps {
  account: RestaurantAccount;
  discountsEnabled: boolean;
  /** The percentage that this person may take off the account. */
  discountLimit: number;
  busy: boolean;
  onSave: (distribution: AccountDistribution) => unknown;
}

interface TypedTarget {
  id: string;
  guestName: string;
  proportion: string;
  amount: string;
}

const emptyTarget = (id: string): TypedTarget => ({ id, guestName: "", proportion: "1", amount: "" });

/** The account's checks, or the first two of a new division. */
function readTargets({ checks }: RestaurantAccount): TypedTarget[] {
  if (checks.length < 2) return [emptyTarget("check-1"), emptyTarget("check-2")];
  return checks.map((check, place) => ({
    ...emptyTarget(check.id || `check-${place + 1}`),
    guestName: getCheckName(check),
    proportion: toText(check.proportion),
    amount: toAmountText(check.subtotal),
  }));
}

const CHOSEN_BY_KITCHEN =
  "Quorvi creará una cuenta por cada asiento asignado en cocina. Los artículos sin asiento quedarán juntos en “Sin asiento” para que caja pueda revisarlos.";

/** Divides an account into checks, or makes one of them again. */
export function SplitForm({ account, discountsEnabled, discountLimit, busy, onSave }: SplitFormProps) {
  const [strategy, setStrategy] = useState(account.strategy);
  const [targets, setTargets] = useState(() => readTargets(account));
  const [lineChecks, setLineChecks] = useState(() =>
    Object.fromEntries(account.lines.filter(({ checkId }) => checkId).map(({ id, checkId }) => [id, checkId])),
  );
  const [discount, setDiscount] = useState(toAmountText(account.discountAmount));
  const [charge, setCharge] = useState(toAmountText(account.chargeAmount));
  const [reason, setReason] = useState("");
  const isBegun = hasActivePayments(account);
  const isLocked = isBegun || account.waivedAmount > 0;
  const hasTargets = strategy !== "shared" && strategy !== "seat";
  const discountAmount = discountsEnabled ? roundAccountAmount(discount) : account.discountAmount;
  const isTooHigh = isDiscountTooHigh(account, discountAmount, discountLimit);
  const chargeAmount = roundAccountAmount(charge);
  const isAdjusted = (discountsEnabled && discountAmount > 0) || chargeAmount > 0;

  const save = () =>
    onSave({
      strategy,
      targets: hasTargets
        ? targets.map(({ id, guestName, proportion, amount }) => ({
            id,
            guestName: guestName.trim(),
            proportion: readProportion({ id, guestName: guestName.trim() }, Number(proportion) || 0),
            amount: roundAccountAmount(amount),
          }))
        : [],
      lineAssignments:
        strategy === "item" ? Object.entries(lineChecks).map(([lineId, checkId]) => ({ lineId, checkId })) : [],
      discountAmount,
      chargeAmount,
      reason: reason.trim(),
    });
  const changeTarget = (id: string, changes: Partial<TypedTarget>) =>
    setTargets(targets.map((target) => (target.id === id ? { ...target, ...changes } : target)));

  return (
    <CheckedForm onSubmit={save} className="flex flex-col gap-4">
      {isBegun && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Para proteger los saldos, primero reversa los pagos activos antes de cambiar la división.
        </p>
      )}
      {isLocked && !isBegun && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {DIVISION_IS_FINAL}
        </p>
      )}
      <LabelledField label="Forma de cuenta">
        <QuorviSelect
          ariaLabel="Forma de cuenta"
          modalTitle="Forma de cuenta"
          modalZIndex="z-310"
          value={strategy}
          onChange={(chosen) => setStrategy(readSplitStrategy(chosen))}
          options={RESTAURANT_SPLIT_STRATEGIES.map(({ id, label }) => ({ value: id, label }))}
        />
      </LabelledField>
      {strategy === "seat" && <p className="text-muted">{CHOSEN_BY_KITCHEN}</p>}
      {hasTargets && (
        <div className="flex flex-col gap-2">
          {targets.map((target, place) => (
            <div key={target.id} className="quorvi-field-row flex gap-2">
              <QuorviTextField
                label={`Nombre cuenta ${place + 1}`}
                placeholder={`Nombre cuenta ${place + 1}`}
                maxLength={80}
                className="min-w-0 flex-1"
                value={target.guestName}
                onChange={({ target: field }) => changeTarget(target.id, { guestName: field.value })}
              />
              {strategy === "proportion" && (
                <div className="w-24">
                  <QuorviNumberField
                    label="Partes"
                    mustBePositive={readProportion(target, 0) > 0}
                    isProposed
                    value={target.proportion}
                    onChange={({ target: field }) => changeTarget(target.id, { proportion: toText(field.value) })}
                  />
                </div>
              )}
              {strategy === "amount" && (
                <div className="w-36">
                  <QuorviNumberField
                    label="Monto"
                    placeholder="Monto"
                    allowDecimal
                    isMoney
                    isProposed
                    value={target.amount}
                    onChange={({ target: field }) => changeTarget(target.id, { amount: toText(field.value) })}
                  />
                </div>
              )}
              <QuorviSecondaryButton
                icon={Trash2}
                aria-label="Quitar cuenta"
                title="Quitar cuenta"
                disabled={targets.length === 1}
                onClick={() => setTargets(targets.filter(({ id }) => id !== target.id))}
                className="px-3"
              />
            </div>
          ))}
          <QuorviSecondaryButton
            icon={Plus}
            onClick={() => setTargets([...targets, emptyTarget(createTargetId(targets))])}
          >
            Agregar cuenta
          </QuorviSecondaryButton>
        </div>
      )}
      {strategy === "item" && (
        <fieldset className="flex flex-col gap-2">
          <legend className="mb-2 font-semibold">Asigna cada artículo</legend>
          {account.lines.map(({ id, name, quantity }) => (
            <div key={id} className="grid grid-cols-2 items-center gap-3">
              <span>
                {quantity} × {name}
              </span>
              <QuorviSelect
                ariaLabel={`Cuenta de ${name}`}
                modalTitle={name}
                modalZIndex="z-310"
                placeholder="Seleccionar cuenta"
                value={lineChecks[id] ?? ""}
                onChange={(checkId) => setLineChecks({ ...lineChecks, [id]: checkId })}
                options={targets.map((target, place) => ({
                  value: target.id,
                  label: target.guestName || `Cuenta ${place + 1}`,
                }))}
              />
            </div>
          ))}
        </fieldset>
      )}
      <div className="grid grid-cols-2 gap-2">
        {discountsEnabled && (
          <QuorviNumberField
            label="Descuento total"
            isMoney
            isProposed
            value={discount}
            error={isTooHigh && DISCOUNT_TOO_HIGH}
            onChange={({ target }) => setDiscount(toText(target.value))}
          />
        )}
        <div className={discountsEnabled ? "" : "col-span-2"}>
          <QuorviNumberField
            label="Cargo total"
            isMoney
            isProposed
            value={charge}
            onChange={({ target }) => setCharge(toText(target.value))}
          />
        </div>
      </div>
      {isAdjusted && (
        <QuorviTextArea
          label="Motivo de los ajustes"
          required
          rows={3}
          maxLength={240}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
      )}
      <QuorviPrimaryButton
        type="submit"
        loading={busy}
        disabled={isLocked || isTooHigh}
        className="min-h-14 text-input"
      >
        Guardar distribución
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
