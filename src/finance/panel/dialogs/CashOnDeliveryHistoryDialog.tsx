/*
 * Shows the cash-on-delivery movements of a chosen period, with their totals above and a delete
 * button on each row. The period is kept in the panel, not in this dialog, and the chooser changes
 * it there; the movements are then read again for the new period. Totals and rows wait until all
 * figures are known, with a loading notice in their place, while the chooser stays usable. Closing
 * and deleting both go through the panel.
 */
import { ChevronLeft, ChevronRight, Trash2 } from "lucide-react";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { createWalletLedger } from "../../wallets/walletMovements";
import type { FinancePanel } from "../financePanel";
import { confirmDeleteCashOnDeliveryMovement } from "../operations/cashOnDelivery";
import { FINANCE_PERIOD_OPTIONS, formatFinancePeriodCaption } from "../periods";
import { AmountTiles } from "./AmountTiles";
import { usePeriodMovements } from "./usePeriodMovements";
import { WalletMovementList } from "./WalletMovementList";

/** Lists what the carrier collected for the store, handed over or kept. It has a period of its own. */
export function CashOnDeliveryHistoryDialog({ panel }: { panel: FinancePanel }) {
  // The list and the totals both start from this one result, so the tiles cannot cover another
  // period than the rows below them.
  const movements = usePeriodMovements(panel.figures.cashOnDeliveryWallet, panel.cashOnDeliveryPeriod);
  // Both arguments supply the movements of the period, not those of the whole wallet. Passing the
  // wallet's full list here would make the tiles disagree with the rows.
  const { credits, debits } = createWalletLedger(movements, () => movements);
  return (
    <QuorviModal
      isOpen
      onClose={() => panel.show({ cashOnDelivery: null })}
      title="Historial contra entrega"
      mobileFull
      backLayerId="finance:cash-on-delivery-history"
      backLayerPriority={940}
    >
      <div className="flex flex-col gap-3">
        <PeriodChooser period={panel.cashOnDeliveryPeriod} />
        {panel.figures.known === "all" ? (
          <>
            <AmountTiles amounts={{ Ingresos: credits, "Descuentos y retiros": debits }} />
            <WalletMovementList
              movements={movements}
              numberPlaceholder="Pedido"
              emptyText="No hay movimientos en este período."
              renderAction={(movement) => (
                <button
                  type="button"
                  aria-label="Borrar movimiento"
                  onClick={() => confirmDeleteCashOnDeliveryMovement(panel, movement)}
                  className="mr-1 grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-bad-ground hover:text-bad"
                >
                  <Trash2 size={18} aria-hidden />
                </button>
              )}
            />
          </>
        ) : (
          <ScreenLoading label="Cargando movimientos..." />
        )}
      </div>
    </QuorviModal>
  );
}

/**
 * It holds no state of its own: `choose` and `shift` change the panel's period, and the new `kind`
 * and `offset` come back through the props. An offset of 0 is the furthest forward the buttons go,
 * so the next button is disabled there, while the previous one has no limit here.
 */
function PeriodChooser({ period }: { period: FinancePanel["cashOnDeliveryPeriod"] }) {
  const { kind, offset, choose, shift } = period;
  return (
    <div className="flex flex-col gap-1">
      <QuorviSegmentedControl aria-label="Período" value={kind} onChange={choose} options={FINANCE_PERIOD_OPTIONS} />
      <div className="flex items-center justify-between gap-2">
        <button type="button" aria-label="Período anterior" onClick={() => shift(-1)} className={STEP_STYLE}>
          <ChevronLeft size={20} aria-hidden />
        </button>
        <span className="text-center font-medium">{formatFinancePeriodCaption({ kind, offset })}</span>
        <button
          type="button"
          aria-label="Período siguiente"
          disabled={offset === 0}
          onClick={() => shift(1)}
          className={STEP_STYLE}
        >
          <ChevronRight size={20} aria-hidden />
        </button>
      </div>
    </div>
  );
}

/**
 * Both step buttons share this style. Only the forward one is ever disabled, and so faded.
 */
const STEP_STYLE = "grid size-11 place-items-center rounded-control hover:bg-surface-2 disabled:opacity-40";
