import { UserPlus } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { hasRegisteredValue } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FormDialog } from "../../ui/modal/FormDialog";
import { CustomerPicker } from "../cart/saleCustomers/CustomerPicker";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { CreditTerms } from "./CreditTerms";
import { applyCredit, getDebtor } from "./creditSetup";

/** Sets the customer and the terms of a sale on store credit. */
export function CreditDialog() {
  const stores = usePosStores();
  const { sale } = stores;
  const { cartTotal } = usePosTotals();
  const debtor = usePosSale(getDebtor);
  /** Terms that were agreed on stand until others are. */
  const [agreed] = useState(() => {
    const { isCreditApplied, fiadoDetails } = sale.getState();
    return isCreditApplied ? { fiadoDetails } : undefined;
  });
  const leave = () =>
    sale.setState({ dialog: null, ...(agreed ?? { paymentMethod: sale.getState().methodBeforeCredit }) });
  const createCustomer = () => sale.setState({ dialog: null, quickCustomerOpen: true, ...agreed });
  return (
    <FormDialog
      tellsFaults
      onClose={leave}
      onSubmit={() => applyCredit(stores)}
      submitLabel="Aplicar fiado"
      title="Configurar fiado"
    >
      <div className="flex flex-col gap-2">
        <div className="flex flex-wrap justify-between gap-x-4 rounded-control bg-surface-2 px-3 py-2">
          <p className="min-w-0 font-medium">{debtor?.name ?? "Cliente requerido"}</p>
          <p className="tabular-nums">Total a fiar: {formatMoney(cartTotal)}</p>
        </div>
        <div className="flex gap-2">
          <CustomerPicker placeholder="Buscar cliente..." describe={describeDebtor} />
          <QuorviSecondaryButton
            icon={UserPlus}
            aria-label="Crear cliente"
            data-quorvi-menu-button="true"
            onClick={createCustomer}
            className="shrink-0 px-3"
          >
            <span className="max-sm:hidden">Crear cliente</span>
          </QuorviSecondaryButton>
        </div>
        {!debtor && (
          <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
            Selecciona o crea un cliente registrado antes de aplicar el fiado.
          </p>
        )}
      </div>
      <CreditTerms />
    </FormDialog>
  );
}

function describeDebtor({ document, phone }: CustomerRecord): string {
  const [number, contact] = [document, phone].map((value) => (hasRegisteredValue(value) ? value : "-"));
  return `CC: ${number} | Tel: ${contact}`;
}
