import { useState } from "react";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { formatMoney, parseAmount } from "../../core/rules/money";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import { WalletField } from "../../finance/wallets/WalletField";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { FormDialog } from "../../ui/modal/FormDialog";
import { listAdvanceAccounts } from "../payment/paymentRouting";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import { saveDownPayment } from "./downPayment";

/** Sets the advance that a customer pays for something made to order. */
export function DownPaymentDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const { cartTotal } = usePosTotals();
  const [typed, setTyped] = useState(() => stores.sale.getState().downPaymentOrderDraft);
  const [accountId, setAccountId] = useState(cashWallet.id);
  const data = usePosShell((shell) => shell.data);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const isRestPaidAtDoor = usePosSale(({ paymentMethod }) => paymentMethod === CASH_ON_DELIVERY_METHOD);
  // The shop's own courier brings the rest to the drawer, where it is confirmed.
  const isLeftToCarrier = usePosSale(
    ({ hasShipping, shippingQuoteSnapshot }) => hasShipping && shippingQuoteSnapshot !== null,
  );
  const accounts = isRestPaidAtDoor ? listAdvanceAccounts(data, storeId) : [];
  const account = accounts.find(({ id }) => id === accountId);
  return (
    <FormDialog
      tellsFaults
      onClose={onClose}
      onSubmit={() => saveDownPayment(stores, typed, account)}
      title="Pedido con abono"
      maxWidth="sm:max-w-md"
      backLayerId="pos:down-payment-order"
      backLayerLabel="Pedido con abono"
      backLayerPriority={915}
    >
      <div className="flex flex-col gap-1 rounded-card bg-surface-2 px-3 py-2">
        <AmountLine label="Total pedido">{formatMoney(cartTotal)}</AmountLine>
        <AmountLine label="Saldo estimado" className="font-semibold">
          {formatMoney(Math.max(0, cartTotal - parseAmount(typed)))}
        </AmountLine>
      </div>
      <QuorviNumberField
        isMoney
        label="Cuanto abono el cliente"
        hint={
          isLeftToCarrier && !isRestPaidAtDoor
            ? "¿Paga el saldo al recibir? Elige antes «Contra entrega» como método de pago."
            : "Escribe 0 si paga todo al recibir."
        }
        autoFocus
        min={0}
        placeholder="Ej. 50.000"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <WalletField money="arrives" wallets={accounts} value={accountId} onChange={setAccountId} />
      <p className="text-muted text-small">
        Este flujo es solo para pedidos por encargo. El abono entrara a Finanzas como capital al procesar el pedido y el
        saldo quedara pendiente hasta confirmar Pagado.
      </p>
    </FormDialog>
  );
}
