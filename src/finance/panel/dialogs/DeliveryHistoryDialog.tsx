import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { FinancePanel } from "../financePanel";
import { BalanceBox } from "./BalanceBox";
import { usePeriodMovements } from "./usePeriodMovements";
import { WalletMovementList } from "./WalletMovementList";

/** Lists what buyers paid for deliveries by the store itself, in the period of the profit card. */
export function DeliveryHistoryDialog({ panel }: { panel: FinancePanel }) {
  const { deliveryWallet, profitPeriod } = panel.figures;
  const movements = usePeriodMovements(deliveryWallet, profitPeriod);
  return (
    <QuorviModal
      isOpen
      onClose={() => panel.show({ delivery: null })}
      title="Domicilios"
      backLayerId="finance:delivery-wallet-history"
      // Lower than the sale that a line opens over it, so that "back" closes that one first.
      backLayerPriority={930}
    >
      <div className="flex flex-col gap-3">
        <BalanceBox label="Saldo acumulado" amount={deliveryWallet.balance} />
        <WalletMovementList
          movements={movements}
          numberPlaceholder="Venta"
          emptyText="No hay domicilios propios en este periodo."
          onOpen={({ record }) => record && panel.show({ saleDetail: record })}
        />
      </div>
    </QuorviModal>
  );
}
