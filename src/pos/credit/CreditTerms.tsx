import type { ReactNode } from "react";
import { digitsOnly } from "../../core/rules/text";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { CreditDetails } from "../sale/posSaleState";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { changeCreditDetails } from "./creditSetup";

/** A code reader types into any field: no credit is paid back in more parts than this many digits say. */
const INSTALLMENT_DIGITS = 3;

const FREQUENCIES = [
  { value: "", label: "Sin frecuencia" },
  { value: "weekly", label: "Semanal" },
  { value: "biweekly", label: "Quincenal" },
  { value: "monthly", label: "Mensual" },
];

/** How much is paid back, and when. */
export function CreditTerms() {
  const stores = usePosStores();
  const details = usePosSale(({ fiadoDetails }) => fiadoDetails);
  const change = (changed: Partial<CreditDetails>) => changeCreditDetails(stores, changed);
  return (
    <>
      <div className="grid grid-cols-[1fr_4.5rem_1fr] gap-2">
        <QuorviNumberField
          label="Abono inicial"
          min={0}
          placeholder="0"
          value={details.downPayment}
          onChange={({ target }) => change({ downPayment: target.value })}
        />
        <QuorviNumberField
          label="# abonos"
          min={1}
          placeholder="1"
          value={details.installments}
          onChange={({ target }) => change({ installments: digitsOnly(target.value).slice(0, INSTALLMENT_DIGITS) })}
        />
        <QuorviNumberField
          label="Valor c/u"
          min={0}
          placeholder="0"
          value={details.installmentValue}
          onChange={({ target }) => change({ installmentValue: target.value })}
        />
      </div>
      <div className="grid grid-cols-1 gap-x-2 gap-y-4 sm:grid-cols-2">
        <Term label="Frecuencia">
          <QuorviSelect
            placeholder="Sin frecuencia"
            modalTitle="Frecuencia de cobro"
            backLayerId="pos:fiado-frequency"
            backLayerLabel="Frecuencia fiado"
            options={FREQUENCIES}
            value={details.paymentFrequency}
            onChange={(paymentFrequency) => change({ paymentFrequency })}
          />
        </Term>
        <Term label="Fecha de primer cobro">
          <QuorviDateField
            placeholder="Sin fecha"
            modalTitle="Fecha de primer cobro"
            backLayerId="pos:fiado-first-date"
            backLayerLabel="Fecha fiado"
            value={details.reminderDate}
            onChange={(reminderDate) => change({ reminderDate })}
          />
        </Term>
      </div>
    </>
  );
}

function Term({ label, children }: { label: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is what it is given
    <label className="flex min-w-0 flex-col gap-1.5">
      <span className="font-medium text-small">{label}</span>
      {children}
    </label>
  );
}
