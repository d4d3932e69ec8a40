import { Plus } from "lucide-react";
import { useCallback, useState } from "react";
import { QuorviSecondaryButton } from "../ui/controls/QuorviButtons";
import { AccountsCheck } from "./panel/cards/AccountsCheck";
import { Amount } from "./panel/cards/Amount";
import { AvailableBalanceCard } from "./panel/cards/AvailableBalanceCard";
import { PeriodCard } from "./panel/cards/PeriodCard";
import { AccountsCarousel } from "./panel/carousel/AccountsCarousel";
import { FinanceWindows } from "./panel/dialogs/FinanceWindows";
import { sumEarnings } from "./panel/figures";
import {
  type FinancePanel,
  type FinanceShell,
  NO_FINANCE_WINDOWS,
  type OpenFinanceWindows,
} from "./panel/financePanel";
import type { FinanceReader } from "./panel/financeReader";
import { type FinancePeriod, getFinancePeriodRange } from "./panel/periods";
import { useSalesHistoryView } from "./panel/salesHistory/salesHistoryView";
import { useFinanceFigures } from "./panel/useFinanceFigures";
import { useFinancePeriodChoice } from "./panel/viewChoices";
import { YearCloseCard } from "./yearClose/YearCloseCard";

/** The store's money at a glance. */
export function FinancePage({ shell, reader }: { shell: FinanceShell; reader: FinanceReader }) {
  const [windows, setWindows] = useState(NO_FINANCE_WINDOWS);
  const show = useCallback(
    (change: Partial<OpenFinanceWindows>) => setWindows((before) => ({ ...before, ...change })),
    [],
  );
  const profitPeriod = useFinancePeriodChoice("profit");
  const salesPeriod = useFinancePeriodChoice("sales");
  const cashOnDeliveryPeriod = useFinancePeriodChoice("cash-on-delivery");
  const salesHistoryView = useSalesHistoryView();
  const figures = useFinanceFigures(reader, shell, profitPeriod);
  const panel: FinancePanel = { shell, figures, cashOnDeliveryPeriod, salesHistoryView, windows, show };
  const { restaurantMode } = shell.settings;
  const isCounted = figures.known === "all";
  const sum = (period: FinancePeriod) => sumEarnings(figures.earnings, getFinancePeriodRange(period));
  return (
    <div data-quorvi-finance-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <header>
        <h1 className="font-semibold text-title">{restaurantMode ? "Caja y resultados" : "Panel Financiero"}</h1>
        <p className="text-muted text-small">
          {restaurantMode ? "Cobros, utilidad y operación del restaurante" : "Año en curso"}
        </p>
      </header>
      <div className="grid items-start gap-4 lg:grid-cols-2 xl:grid-cols-3">
        <div className="flex min-w-0 flex-col gap-4">
          <AvailableBalanceCard panel={panel} />
          <AccountsSection panel={panel} />
          {isCounted && <AccountsCheck panel={panel} />}
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          <PeriodCard
            subject={restaurantMode ? "Utilidad" : "Ganancias"}
            period={profitPeriod}
            amount={<Amount isKnown={isCounted}>{sum(profitPeriod).profit}</Amount>}
            link={restaurantMode ? "ver historial de cobros y pedidos" : "ver historial de ventas"}
            onOpen={() => show({ salesHistory: { kind: profitPeriod.kind, offset: profitPeriod.offset } })}
          />
          <PeriodCard
            subject="Ventas"
            period={salesPeriod}
            amount={<Amount isKnown={isCounted}>{sum(salesPeriod).revenue}</Amount>}
            link="ver historial de ventas"
            onOpen={() => show({ salesHistory: { kind: salesPeriod.kind, offset: salesPeriod.offset } })}
          />
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          <section className="rounded-card border border-line bg-surface p-4">
            <h2 className="font-semibold">Capital actual en inventario</h2>
            <p className="font-bold text-amount tabular-nums">
              <Amount isKnown={figures.known !== "nothing"}>{figures.inventoryCapital}</Amount>
            </p>
            <p className="text-muted text-small">Costo total del stock actual.</p>
          </section>
        </div>
      </div>
      <YearCloseCard panel={panel} />
      <FinanceWindows panel={panel} />
    </div>
  );
}

function AccountsSection({ panel }: { panel: FinancePanel }) {
  return (
    <section aria-label="Saldos financieros" className="flex flex-col gap-3">
      <div className="flex items-center gap-2">
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold">Saldos financieros</h2>
          <p className="text-muted text-small">Desliza para ver cada cuenta.</p>
        </div>
        <QuorviSecondaryButton icon={Plus} onClick={() => panel.show({ walletAccount: "new" })}>
          Cuenta
        </QuorviSecondaryButton>
      </div>
      <AccountsCarousel panel={panel} />
    </section>
  );
}
