import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { FinancePanel } from "../financePanel";
import { AmountTiles } from "./AmountTiles";
import { usePeriodMovements } from "./usePeriodMovements";
import { WalletMovementList } from "./WalletMovementList";

/** Lists an account's movements in the period of the profit card. */
export function WalletHistoryDialog({ panel, walletId }: { panel: FinancePanel; walletId: string }) {
  const { paymentWallets, profitPeriod } = panel.figures;
  const wallet = paymentWallets.find(({ id }) => id === walletId);
  const movements = usePeriodMovements(wallet, profitPeriod);
  const { balance = 0, credits = 0, debits = 0 } = wallet ?? {};
  return (
    <QuorviModal
      isOpen
      onClose={() => panel.show({ walletHistory: null })}
      title={wallet?.name || "Historial"}
      backLayerId="finance:payment-wallet-history"
      backLayerLabel="Historial de saldo"
      backLayerPriority={950}
    >
      <div className="flex flex-col gap-3">
        <AmountTiles amounts={{ Saldo: balance, Ingresos: credits, Salidas: debits }} />
        <WalletMovementList
          movements={movements}
          numberPlaceholder="Venta"
          emptyText="No hay movimientos en este periodo."
        />
      </div>
    </QuorviModal>
  );
}
