/*
 * Shows a restaurant's check at the till and sends it off to be settled. Everything on the screen
 * comes from the settlement it is given, apart from the cash received, which the cashier can type
 * here. That text is the screen's only state: it feeds the change on display and is joined to the
 * settlement when the settle button is pressed. Going back calls the shell's action for a dropped
 * settlement and settles nothing.
 */
import { ReceiptText } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { getUsualTransferAccount } from "../payment/paymentRouting";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { type RestaurantCheckSettlement, readCheckCash } from "./checkSettlement";
import { settleCheck } from "./settleCheck";

/**
 * A restaurant's check at the till. It stands in the place of the sale: nothing of it can be changed here, and a cart that somebody has
 * begun waits as it was.
 */
export function SettlementScreen({ settlement }: { settlement: RestaurantCheckSettlement }) {
  // The stores are fetched during render, as hooks must be, and handed to settleCheck on the
  // click, which can't call hooks itself.
  const stores = usePosStores();
  const isOnline = usePosShell(({ settings }) => settings.isOnline);
  // Needed for the label alone: a row paid by "Transferencia" shows this account's name after the
  // method, other rows show just the method.
  const transferAccountName = usePosShell(
    ({ data, settings }) => getUsualTransferAccount(data, settings.activeStoreId).name,
  );
  const onDropped = usePosShell(({ actions }) => actions.onRestaurantSettlementDropped);
  const { checkLabel, tableLabel, orderNumber, cart, total, posBreakdown, backendPayload } = settlement;
  // Starts from the cash that was typed before the check came here. React reads this only on
  // mount, so later typing isn't overwritten by a render. It stays text, which lets an empty field
  // differ from a typed 0.
  const [cashReceived, setCashReceived] = useState(settlement.cashReceived);
  // Worked out anew on each render from the typed text. With 50000 due in cash and "70000" typed,
  // change is 20000; with an empty field it is 0.
  const { cashDue, change } = readCheckCash({ posBreakdown, cashReceived });
  // The tip is part of total, so it is taken off the first line and listed by itself: a total of
  // 50000 with a tip of 5000 shows 45000 and 5000. Without a tip the first line is the whole
  // total. The cash field appears only if some cash is due. On settling, a copy of the settlement
  // carries the typed cash, and the one in the props is left alone.
  return (
    <section
      aria-label="Liquidación protegida de restaurante"
      data-quorvi-restaurant-settlement="true"
      className="mx-auto flex w-full max-w-lg flex-col gap-4 p-4 sm:my-6 sm:rounded-card sm:border sm:border-line sm:bg-surface"
    >
      <header className="flex gap-3">
        <ReceiptText size={21} aria-hidden className="mt-1 shrink-0 text-muted" />
        <div className="min-w-0">
          <h1 className="font-semibold text-title">Liquidación protegida de restaurante</h1>
          <p className="text-muted">
            {checkLabel} · {tableLabel || orderNumber}. Los platos, ajustes y existencias están bloqueados; Liquidar
            cuenta solo conciliará este saldo.
          </p>
        </div>
      </header>
      <div className="flex flex-col gap-1 border-line border-y py-3">
        <AmountLine label={cart[0].name} className="font-medium">
          {formatMoney(withoutDust(total - backendPayload.tipAmount))}
        </AmountLine>
        {backendPayload.tipAmount > 0 && (
          <AmountLine label="Propina aceptada">{formatMoney(backendPayload.tipAmount)}</AmountLine>
        )}
        {posBreakdown.map(({ method, baseAmount }) => (
          <AmountLine key={method} label={method === "Transferencia" ? `${method} · ${transferAccountName}` : method}>
            {formatMoney(baseAmount)}
          </AmountLine>
        ))}
      </div>
      {cashDue > 0 && (
        <CashChange cashDue={cashDue} received={cashReceived} change={change} onReceive={setCashReceived} />
      )}
      <p className="flex items-center justify-between gap-3">
        <span className="font-medium">Total</span>
        <output aria-label="Total" className="font-bold text-amount tabular-nums">
          {formatMoney(total)}
        </output>
      </p>
      <QuorviPrimaryButton
        className="min-h-14 text-input"
        onClick={() => settleCheck(stores, { ...settlement, cashReceived })}
      >
        Liquidar cuenta
      </QuorviPrimaryButton>
      <QuorviSecondaryButton onClick={onDropped}>Volver sin cobrar</QuorviSecondaryButton>
      {!isOnline && <p className="text-center text-warn">Conéctate para liquidar esta cuenta.</p>}
    </section>
  );
}

interface CashChangeProps {
  cashDue: number;
  /**
   * The text as typed, kept by the screen; this part only reports edits through onReceive.
   */
  received: string;
  /**
   * Below zero while the typed cash doesn't cover what is due: "40000" against 50000 gives -10000.
   */
  change: number;
  onReceive: (received: string) => void;
}

/**
 * Holds no state, so the field and the change next to it can't drift apart: both follow from the
 * same text in the screen. The amount due serves as the placeholder, which is a hint and not an
 * entry, so leaving the field empty still counts as no cash typed. A negative change takes the
 * colour for errors.
 */
function CashChange({ cashDue, received, change, onReceive }: CashChangeProps) {
  return (
    <div className="flex flex-wrap items-end gap-3">
      <div className="min-w-40 flex-1">
        <QuorviNumberField
          label="Recibido"
          allowDecimal
          isMoney
          placeholder={formatMoney(cashDue)}
          value={received}
          onChange={({ target }) => onReceive(target.value)}
        />
      </div>
      <AmountLine
        label="Devuelta"
        className={`min-h-11 flex-1 items-center text-input ${change < 0 ? "text-bad" : ""}`}
      >
        <output className="font-semibold">{formatMoney(change)}</output>
      </AmountLine>
    </div>
  );
}
