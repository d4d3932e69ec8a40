import { useEffect } from "react";
import { formatMoney } from "../../core/rules/money";
import { getTurnCash, TURN_COLLECTIONS } from "../../finance/drawer/turnCash";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { FormDialog } from "../../ui/modal/FormDialog";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { findOpenTurn } from "./cashTurns";
import { closeCashTurn } from "./closeCashTurn";

const shopTexts = {
  title: "Cierre de Turno",
  cashSales: "Ventas Efectivo:",
  otherSales: "Ventas No Efectivo (Tarj/Trans)",
  confirm: "Confirmar Cierre Definitivo",
};
const restaurantTexts: typeof shopTexts = {
  title: "Cierre de caja",
  cashSales: "Cobros en efectivo:",
  otherSales: "Cobros con tarjeta o transferencia",
  confirm: "Confirmar cierre de caja",
};

/** Ends a shift: shows what the drawer should hold, and takes what somebody counts in it. */
export function CloseTurnDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const texts = usePosShell(({ settings }) => (settings.restaurantMode ? restaurantTexts : shopTexts));
  const refresh = usePosShell(({ actions }) => actions.onRefreshRecords);
  const turn = usePosShell(findOpenTurn);
  const storeSales = usePosShell(({ data }) => data.storeSales);
  const allSales = usePosShell(({ data }) => data.allSales);
  const orders = usePosShell(({ data }) => data.orders);
  const layaways = usePosShell(({ data }) => data.layaways);
  const storeFinances = usePosShell(({ data }) => data.storeFinances);
  const shifts = usePosShell(({ data }) => data.shifts);
  const countedCash = usePosSale((sale) => sale.countedCash);
  const { pending, handleClick: close } = useClickGuard(() => closeCashTurn(stores));
  // The profile may have sold on another device too, and a turn notes what went back for a year that is closed.
  useEffect(() => {
    for (const name of [...TURN_COLLECTIONS, "shifts"] as const) void refresh(name);
  }, [refresh]);
  if (!turn) return null;
  const records = { storeSales, allSales, orders, layaways, storeFinances, shifts };
  const { cashSales, cashAdvances, cashRefunds, paidIn, paidOut, otherSales, otherAdvances, expectedCash } =
    getTurnCash(turn, records);
  return (
    <FormDialog
      tellsFaults
      onClose={onClose}
      onSubmit={() => close(undefined)}
      title={texts.title}
      submitLabel={texts.confirm}
      isSaving={pending}
      maxWidth="sm:max-w-md"
    >
      <div className="flex flex-col gap-1.5 rounded-card bg-surface-2 px-4 py-3">
        <AmountLine label="Base Inicial:">{formatMoney(turn.baseAmount)}</AmountLine>
        <AmountLine label={texts.cashSales}>+{formatMoney(cashSales)}</AmountLine>
        {cashAdvances > 0 && <AmountLine label="Abonos en efectivo:">+{formatMoney(cashAdvances)}</AmountLine>}
        {cashRefunds > 0 && <AmountLine label="Devoluciones de otros turnos:">-{formatMoney(cashRefunds)}</AmountLine>}
        {paidIn > 0 && <AmountLine label="Dinero que se ingresó:">+{formatMoney(paidIn)}</AmountLine>}
        {paidOut > 0 && <AmountLine label="Pagos y retiros:">-{formatMoney(paidOut)}</AmountLine>}
        <AmountLine label="Total Efectivo Esperado:" className="border-line border-t pt-1.5 font-bold">
          {formatMoney(expectedCash)}
        </AmountLine>
      </div>
      <div className="flex flex-col gap-1.5 px-4 text-small">
        <AmountLine label={`${texts.otherSales}:`}>{formatMoney(otherSales)}</AmountLine>
        {otherAdvances > 0 && (
          <AmountLine label="Abonos con tarjeta o transferencia:">{formatMoney(otherAdvances)}</AmountLine>
        )}
      </div>
      <QuorviNumberField
        isMoney
        required
        autoFocus
        label="Efectivo Físico en Caja *"
        placeholder="Cuenta el dinero físico..."
        value={countedCash}
        onChange={({ target }) => stores.sale.setState({ countedCash: target.value })}
      />
    </FormDialog>
  );
}
