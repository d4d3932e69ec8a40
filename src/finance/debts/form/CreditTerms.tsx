/*
 * Lays out the inputs of a full credit: capital, rate, number of installments, those already paid,
 * insurance and the next due date. It keeps no state: values are read from `form`, and an edit
 * goes back through `change` as an object with just the field that was touched. Rate and insurance
 * both need a number and a unit, so they share `FieldWithMenu`, which sets a number input beside a
 * `DebtMenu` whose choice is written to a separate form field.
 */
import { ChevronDown } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviNumberInput } from "../../../ui/controls/QuorviNumberInput";
import { MenuChoices } from "../../../ui/menu/MenuChoices";
import { DebtMenu } from "../DebtMenu";
import { debtInsuranceModes, debtRateTypes } from "../records/debtOptions";
import type { DebtRateType, InsuranceMode } from "../records/debtRecord";
import { DueDateField } from "./DueDateField";
import { type DebtFormPart, debtFormTexts } from "./debtFormPart";

/**
 * `Object.entries` gives the keys as plain strings, so the cast restores the union type that
 * `form.rateType` needs. The list doesn't depend on the form, so it is built once when the module
 * loads.
 */
const RATE_TYPES = Object.entries(debtRateTypes).map(([value, { label }]) => ({ value: value as DebtRateType, label }));
/**
 * Keeps all the texts of a mode, where the rate list above takes the label alone.
 */
const INSURANCE_MODES = Object.entries(debtInsuranceModes).map(([value, texts]) => ({
  value: value as InsuranceMode,
  ...texts,
}));

/** The conditions of a loan with interest and perhaps insurance. */
export function CreditTerms({ form, change }: DebtFormPart) {
  // The wording follows the direction of the form. A form with an `id` belongs to a saved debt:
  // the paid count then appears as a fixed text instead of an input, so it can't be typed while
  // editing.
  const texts = debtFormTexts[form.direction];
  return (
    <>
      <QuorviNumberField
        mustBePositive
        isMoney
        label="Capital"
        value={form.principal}
        onChange={({ target }) => change({ principal: target.value })}
      />
      <RateField form={form} change={change} />
      <div className="grid grid-cols-2 gap-3">
        <QuorviNumberField
          mustBePositive
          label="Numero de cuotas"
          value={form.totalInstallments}
          onChange={({ target }) => change({ totalInstallments: target.value })}
        />
        {form.id ? (
          <LabelledField label={texts.paid}>
            <p className="flex min-h-11 items-center rounded-control bg-surface-2 px-3 text-muted">0 al reiniciar</p>
          </LabelledField>
        ) : (
          <QuorviNumberField
            label={texts.alreadyPaid}
            value={form.paidInstallments}
            onChange={({ target }) => change({ paidInstallments: target.value })}
          />
        )}
      </div>
      <InsuranceField form={form} change={change} />
      <DueDateField form={form} change={change} />
    </>
  );
}

/**
 * Choosing another rate type writes `rateType` alone. The typed number isn't converted: a "2"
 * stays "2" and is from then on read in the new unit.
 */
function RateField({ form, change }: DebtFormPart) {
  // The short label follows the percent sign on the button, while the full one goes into the
  // menu's label.
  const { label, shortLabel } = debtRateTypes[form.rateType];
  return (
    <LabelledField label="Tasa">
      <FieldWithMenu
        id="finance:debt-rate-type"
        menuLabel={`Tipo de tasa: ${label}`}
        text={`% ${shortLabel}`}
        field={
          <QuorviNumberInput
            allowDecimal
            aria-label="Tasa"
            value={form.annualRate}
            onChange={({ target }) => change({ annualRate: target.value })}
          />
        }
      >
        {(close) => (
          <MenuChoices
            options={RATE_TYPES}
            value={form.rateType}
            onChoose={(rateType) => change({ rateType })}
            onClose={close}
          />
        )}
      </FieldWithMenu>
    </LabelledField>
  );
}

/**
 * The two kinds of insurance live in separate form fields, `insuranceRate` and `monthlyInsurance`.
 * Changing the mode leaves both as they are, so a number typed under one mode comes back when that
 * mode is chosen again.
 */
function InsuranceField({ form, change }: DebtFormPart) {
  // Only this mode takes a percentage; any other value of `insuranceMode` gets the money input.
  const isShare = form.insuranceMode === "balance_percent";
  // The annotation gives `target` its type inside both handlers and checks the two sets of props
  // against the input.
  const input: ComponentProps<typeof QuorviNumberInput> = isShare
    ? {
        allowDecimal: true,
        placeholder: "Ej. 1,5",
        value: form.insuranceRate,
        onChange: ({ target }) => change({ insuranceRate: target.value }),
      }
    : {
        isMoney: true,
        placeholder: "Opcional",
        value: form.monthlyInsurance,
        onChange: ({ target }) => change({ monthlyInsurance: target.value }),
      };
  // The `key` on the input makes React mount a new one when the mode changes, so nothing the money
  // input holds internally carries over to the percentage input.
  return (
    <LabelledField label="Seguro mensual" hint={debtInsuranceModes[form.insuranceMode].description}>
      <FieldWithMenu
        id="finance:debt-insurance-mode"
        menuLabel="Cambiar tipo de seguro"
        text={isShare ? "% saldo" : "Fijo"}
        field={<QuorviNumberInput key={form.insuranceMode} aria-label="Seguro mensual" {...input} />}
      >
        {(close) => (
          <MenuChoices
            options={INSURANCE_MODES}
            value={form.insuranceMode}
            onChoose={(insuranceMode) => change({ insuranceMode })}
            onClose={close}
          />
        )}
      </FieldWithMenu>
    </LabelledField>
  );
}

/**
 * `id` and `children` are taken from the props of `DebtMenu`, so they follow any change there.
 * `children` is a function that receives `close`, which the menus above hand to `MenuChoices` as
 * `onClose`.
 */
interface FieldWithMenuProps extends Pick<ComponentProps<typeof DebtMenu>, "id" | "children"> {
  field: ReactNode;
  menuLabel: string;
  /** The unit that the number has at the moment. */
  text: string;
}

/** A number field with a menu beside it that changes the unit. */
function FieldWithMenu({ field, menuLabel, text, ...menu }: FieldWithMenuProps) {
  // `menu` holds what was not picked out by name, the `id` and the `children`, and passes them on
  // to `DebtMenu` unchanged.
  return (
    <div className="flex gap-2">
      {field}
      <DebtMenu
        {...menu}
        label={menuLabel}
        button={
          <>
            {text}
            <ChevronDown size={16} aria-hidden className="text-muted" />
          </>
        }
        className="flex min-h-11 shrink-0 items-center gap-2 rounded-control border border-line px-3 font-medium hover:border-ink"
      />
    </div>
  );
}
