/*
 * Holds a draft of how a restaurant account is divided and hands it on as one distribution when
 * the form is submitted. The draft starts from the account's strategy, checks, line assignments
 * and amounts, kept in separate states, so changing the strategy hides a part of the form without
 * losing what was typed there. Saving cuts the draft down to what the chosen strategy uses and
 * turns the typed texts into amounts. The save button is disabled while the account has active
 * payments or a waived amount, or while the discount passes the limit.
 */
import { useState } from "react";
import { toText } from "../../core/rules/text";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { AccountDistribution } from "./accountActionTypes";
import { roundAccountAmount, toAmountText } from "./accountAmounts";
import { DISCOUNT_TOO_HIGH, isDiscountTooHigh } from "./discountLimit";
import {
  DIVISION_IS_FINAL,
  hasActivePayments,
  RESTAURANT_SPLIT_STRATEGIES,
  type RestaurantAccount,
  readSplitStrategy,
} from "./restaurantAccount";
import { LineChecks, SplitTargets } from "./SplitTargets";
import { readTargets, toSplitTarget } from "./typedTargets";

/**
 * The account is read in two ways: its values fill the draft once, while the lock and the discount
 * check follow it on each render.
 */
interface SplitFormProps {
  account: RestaurantAccount;
  /**
   * If false, the discount field is hidden and the account's present discount is saved again
   * unchanged.
   */
  discountsEnabled: boolean;
  /** The percentage that this person may take off the account. */
  discountLimit: number;
  busy: boolean;
  onSave: (distribution: AccountDistribution) => unknown;
}

/**
 * Shown in place of the check fields when the strategy is "seat", because then no checks are typed
 * here.
 */
const CHOSEN_BY_KITCHEN =
  "Quorvi creará una cuenta por cada asiento asignado en cocina. Los artículos sin asiento quedarán juntos en “Sin asiento” para que caja pueda revisarlos.";

/** Divides an account into checks, or makes one of them again. */
export function SplitForm({ account, discountsEnabled, discountLimit, busy, onSave }: SplitFormProps) {
  // The states below take the account's values on the first render. A newer account passed in
  // later doesn't overwrite what is being typed.
  const [strategy, setStrategy] = useState(account.strategy);
  const [targets, setTargets] = useState(() => readTargets(account));
  // Lines without a check are left out, so their select shows its placeholder. Lines l1 on check
  // c1 and l2 on none give { l1: "c1" }.
  const [lineChecks, setLineChecks] = useState(() =>
    Object.fromEntries(account.lines.filter(({ checkId }) => checkId).map(({ id, checkId }) => [id, checkId])),
  );
  // Amounts stay text while they are typed. The reason starts empty even if the account already
  // has a discount or charge, so a shown reason field has to be filled in again.
  const [adjustments, setAdjustments] = useState<TypedAdjustments>({
    discount: toAmountText(account.discountAmount),
    charge: toAmountText(account.chargeAmount),
    reason: "",
  });
  const isBegun = hasActivePayments(account);
  // A waived amount locks the division as payments do, but with another message: payments can be
  // reversed first, so that advice is given whenever there are active ones.
  const isLocked = isBegun || account.waivedAmount > 0;
  // "shared" and "seat" take no typed checks. This hides their fields and also makes save send an
  // empty list, though the draft keeps them.
  const hasTargets = strategy !== "shared" && strategy !== "seat";
  // With discounts disabled, the account's own discount goes through here, so saving another
  // change doesn't remove it. A discount of 5,000 stays 5,000 whatever the draft holds.
  const discountAmount = discountsEnabled ? roundAccountAmount(adjustments.discount) : account.discountAmount;
  const isTooHigh = isDiscountTooHigh(account, discountAmount, discountLimit);

  // Sends line assignments for "item" alone, and targets for the strategies that have typed
  // checks. With "shared" both lists are empty, even if the draft still holds names and
  // assignments from another choice.
  const save = () =>
    onSave({
      strategy,
      targets: hasTargets ? targets.map(toSplitTarget) : [],
      lineAssignments:
        strategy === "item" ? Object.entries(lineChecks).map(([lineId, checkId]) => ({ lineId, checkId })) : [],
      discountAmount,
      chargeAmount: roundAccountAmount(adjustments.charge),
      reason: adjustments.reason.trim(),
    });

  return (
    <CheckedForm onSubmit={save} className="flex flex-col gap-4">
      {isLocked && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {isBegun
            ? "Para proteger los saldos, primero reversa los pagos activos antes de cambiar la división."
            : DIVISION_IS_FINAL}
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
      {hasTargets && <SplitTargets strategy={strategy} targets={targets} onChange={setTargets} />}
      {strategy === "item" && (
        <LineChecks lines={account.lines} targets={targets} lineChecks={lineChecks} onChange={setLineChecks} />
      )}
      <Adjustments
        adjustments={adjustments}
        discountsEnabled={discountsEnabled}
        isTooHigh={isTooHigh}
        onChange={(changes) => setAdjustments((typed) => ({ ...typed, ...changes }))}
      />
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

/**
 * The adjustments as typed. They become numbers through roundAccountAmount, both for the checks on
 * the form and on saving.
 */
interface TypedAdjustments {
  discount: string;
  charge: string;
  reason: string;
}

interface AdjustmentsProps {
  adjustments: TypedAdjustments;
  discountsEnabled: boolean;
  /** The discount is more than this person may give. */
  isTooHigh: boolean;
  /**
   * Takes just the fields that changed. The form merges them over its latest state, so the other
   * texts are kept.
   */
  onChange: (changes: Partial<TypedAdjustments>) => void;
}

/** What is taken off the whole account or added to it, and why. */
function Adjustments({ adjustments, discountsEnabled, isTooHigh, onChange }: AdjustmentsProps) {
  const { discount, charge, reason } = adjustments;
  // A reason is asked for when a visible amount rounds to more than zero. A discount that is kept
  // while discounts are disabled doesn't count here, since this person isn't the one changing it.
  // Hiding the field leaves its text in the form's state.
  const isAdjusted = (discountsEnabled && roundAccountAmount(discount) > 0) || roundAccountAmount(charge) > 0;
  return (
    <>
      <div className="grid grid-cols-2 gap-2">
        {discountsEnabled && (
          <QuorviNumberField
            label="Descuento total"
            isMoney
            isProposed
            value={discount}
            error={isTooHigh && DISCOUNT_TOO_HIGH}
            onChange={({ target }) => onChange({ discount: toText(target.value) })}
          />
        )}
        <div className={discountsEnabled ? "" : "col-span-2"}>
          <QuorviNumberField
            label="Cargo total"
            isMoney
            isProposed
            value={charge}
            onChange={({ target }) => onChange({ charge: toText(target.value) })}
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
          onChange={({ target }) => onChange({ reason: target.value })}
        />
      )}
    </>
  );
}
