import { useShallow } from "zustand/react/shallow";
import { digitsOnly } from "../../core/rules/text";
import { PaymentMethodField } from "../../customers/credit/screen/PaymentMethodField";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { readCreditTerms } from "../commit/creditTerms";
import { getUsualTransferAccount } from "../payment/paymentRouting";
import type { CreditDetails } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { changeCreditDetails } from "./creditSetup";

/** A code reader types into any field: no credit is paid back in more parts than this many digits say. */
const INSTALLMENT_DIGITS = 3;

const FREQUENCIES = [
  { value: "", label: "Sin frecuencia" },
  { value: "weekly", label: "Semanal" },
  { value: "biweekly", label: "Quincenal" },
  { value: "monthly", label: "Mensual" },
];

/** The instalments: how much is paid back, and when. */
export function CreditTerms() {
  const stores = usePosStores();
  const details = usePosSale(({ fiadoDetails }) => fiadoDetails);
  const totals = usePosTotals();
  const { downPayment, installmentValue } = usePosSale(useShallow((sale) => readCreditTerms({ sale, totals })));
  const transferAccountName = usePosShell(
    ({ data, settings }) => getUsualTransferAccount(data, settings.activeStoreId).name,
  );
  const change = (changed: Partial<CreditDetails>) => changeCreditDetails(stores, changed);
  return (
    <>
      <div className="grid grid-cols-[1fr_4.5rem_1fr] gap-2">
        <QuorviNumberField
          label="Abono inicial"
          isMoney
          min={0}
          placeholder="0"
          fault={downPayment > totals.cartTotal && "Supera el total."}
          value={details.downPayment}
          onChange={({ target }) => change({ downPayment: target.value })}
        />
        <QuorviNumberField
          label="# abonos"
          isProposed
          min={1}
          placeholder="1"
          value={details.installments}
          onChange={({ target }) => change({ installments: digitsOnly(target.value).slice(0, INSTALLMENT_DIGITS) })}
        />
        <QuorviNumberField
          label="Valor c/u"
          isMoney
          isProposed
          min={0}
          placeholder="0"
          fault={downPayment < totals.cartTotal && installmentValue <= 0 && "Escribe un valor mayor que cero."}
          value={details.installmentValue}
          onChange={({ target }) => change({ installmentValue: target.value })}
        />
      </div>
      {downPayment > 0 && (
        <div className="flex items-center justify-between gap-3">
          <p className="text-muted text-small">Cómo pagó el abono inicial</p>
          <PaymentMethodField
            id="pos:fiado-down-payment-method"
            backLayerPriority={1_010}
            method={details.downPaymentMethod}
            onChange={(downPaymentMethod) => change({ downPaymentMethod })}
            transferAccountName={transferAccountName}
          />
        </div>
      )}
      <div className="grid grid-cols-1 gap-x-2 gap-y-4 sm:grid-cols-2">
        <LabelledField label="Frecuencia">
          <QuorviSelect
            placeholder="Sin frecuencia"
            modalTitle="Frecuencia de cobro"
            backLayerId="pos:fiado-frequency"
            backLayerLabel="Frecuencia fiado"
            options={FREQUENCIES}
            value={details.paymentFrequency}
            onChange={(paymentFrequency) => change({ paymentFrequency })}
          />
        </LabelledField>
        <LabelledField label="Fecha de primer cobro">
          <QuorviDateField
            placeholder="Sin fecha"
            modalTitle="Fecha de primer cobro"
            backLayerId="pos:fiado-first-date"
            backLayerLabel="Fecha fiado"
            value={details.reminderDate}
            onChange={(reminderDate) => change({ reminderDate })}
          />
        </LabelledField>
      </div>
    </>
  );
}
