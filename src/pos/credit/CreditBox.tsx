import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { formatMoney, parseMoneyInput } from "../../core/rules/money";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { isEditingStoreCredit } from "../sale/editedTransaction";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { getDebtor } from "./creditSetup";

/** The terms of store credit for the sale in the cart, and what is still missing. */
export function CreditBox() {
  const { sale } = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const isOnCredit = usePosSale(({ paymentMethod }) => paymentMethod === STORE_CREDIT_METHOD);
  const isApplied = usePosSale(({ isCreditApplied }) => isCreditApplied);
  const { installments, installmentValue } = usePosSale(({ fiadoDetails }) => fiadoDetails);
  const debtor = usePosSale(getDebtor);
  // Other goods change what is owed, and not how it is paid back.
  const keepsTerms = usePosSale(isEditingStoreCredit);
  if (restaurantMode || !isOnCredit) return null;
  return (
    <section aria-label="Fiado" className="rounded-control border border-line px-3 py-2">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="font-medium">Fiado</p>
          <p className="text-muted text-small tabular-nums">
            {keepsTerms
              ? "Se conservan sus abonos y fechas de cobro"
              : isApplied
                ? `${installments || 1} abono(s) · ${formatMoney(parseMoneyInput(installmentValue))} c/u`
                : "Configura abonos y fecha de cobro"}
          </p>
        </div>
        {!keepsTerms && (
          <QuorviSecondaryButton onClick={() => sale.setState({ dialog: "credit" })}>Configurar</QuorviSecondaryButton>
        )}
      </div>
      {!debtor && <p className="mt-1 text-small text-warn">Selecciona o crea un cliente registrado para poder fiar.</p>}
    </section>
  );
}
