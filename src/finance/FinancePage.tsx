import { Suspense, useEffect, useEffectEvent, useState } from "react";
import { isComponentGroupItem } from "../goods/model/itemKinds";
import { IncompleteFigures } from "../ui/feedback/IncompleteFigures";
import { lazyWindow } from "../ui/modal/lazyWindow";
import { RestaurantModuleLoading } from "../ui/ScreenLoading";
import { useIsVastScreen } from "../ui/useIsWideScreen";
import { DebtsPlace } from "./debts/DebtsPlace";
import { AccountsCheck } from "./panel/cards/AccountsCheck";
import { AccountsSection } from "./panel/cards/AccountsSection";
import { AvailableBalanceCard } from "./panel/cards/AvailableBalanceCard";
import { FinanceHeader } from "./panel/cards/FinanceHeader";
import { InventoryCapital } from "./panel/cards/InventoryCapital";
import { PeriodCards } from "./panel/cards/PeriodCards";
import { IncomeByChannel, RestaurantCollections } from "./panel/cards/RestaurantCollections";
import { FinanceWindows } from "./panel/dialogs/FinanceWindows";
import type { FinancePanel, FinanceShell } from "./panel/financePanel";
import type { FinanceReader } from "./panel/financeReader";
import { createSalesHistoryView } from "./panel/salesHistory/salesHistoryView";
import { useFinanceFigures } from "./panel/useFinanceFigures";
import { type FinancePageRequests, useFinanceWindows } from "./panel/useFinanceWindows";
import { useRestaurantIncome } from "./panel/useRestaurantIncome";
import { useFinancePeriodChoice } from "./panel/viewChoices";
import { YearCloseCard } from "./yearClose/YearCloseCard";

/** Only restaurants open it. */
const RestaurantAccounting = lazyWindow(() => import("./exports/RestaurantAccounting"));

interface FinancePageProps {
  shell: FinanceShell;
  /** Belongs to the open store and is kept between two visits, so that the second one opens at once. */
  reader: FinanceReader;
  requests: FinancePageRequests;
}

/** The store's money at a glance. */
export function FinancePage({ shell, reader, requests }: FinancePageProps) {
  useRefreshOnOpening(shell);
  const profitPeriod = useFinancePeriodChoice("profit");
  const panel: FinancePanel = {
    shell,
    figures: useFinanceFigures(reader, shell, profitPeriod),
    cashOnDeliveryPeriod: useFinancePeriodChoice("cash-on-delivery"),
    salesHistoryView: useState(createSalesHistoryView)[0],
    ...useFinanceWindows(requests, profitPeriod),
  };
  const { figures } = panel;
  const restaurant = useRestaurantIncome(panel);
  const hasThreeColumns = useIsVastScreen();
  // No record says what they have cost.
  const hasComponents = shell.data.activeInventory.some(isComponentGroupItem);
  // False after its code couldn't be loaded and the person closed the notice.
  const [hasAccounting, setHasAccounting] = useState(true);
  const check = figures.known === "all" && <AccountsCheck panel={panel} />;
  if (panel.windows.debts) return <DebtsPlace panel={panel} />;
  return (
    <div data-quorvi-finance-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <FinanceHeader panel={panel} />
      {shell.data.lacksRecords && <IncompleteFigures />}
      {shell.data.isAddingUp && figures.known === "nothing" && (
        <p role="status" className="text-muted text-small">
          Quorvi aún está sumando las ventas de la tienda.
        </p>
      )}
      <div className="grid items-start gap-4 *:flex *:min-w-0 *:flex-col *:gap-4 md:grid-cols-2 md:max-xl:grid-rows-[auto_1fr] xl:grid-cols-3">
        <div className="md:max-xl:row-span-2">
          <AvailableBalanceCard panel={panel} />
          <AccountsSection panel={panel} />
          {!hasThreeColumns && check}
        </div>
        <div>
          <PeriodCards panel={panel} profitPeriod={profitPeriod} />
        </div>
        <div>
          {restaurant ? (
            <RestaurantCollections {...restaurant} />
          ) : (
            <InventoryCapital
              title="Capital actual en inventario"
              note={`Costo total del stock actual.${hasComponents ? " Sin contar componentes." : ""}`}
              amount={figures.inventoryCapital}
            />
          )}
          {hasThreeColumns && check}
        </div>
      </div>
      {restaurant && (
        <>
          <IncomeByChannel {...restaurant} />
          <InventoryCapital
            title="Capital en insumos y existencias"
            note={`Costo registrado de ingredientes, preparaciones e insumos disponibles.${hasComponents ? " Sin contar grupos de insumos." : ""}`}
            amount={figures.inventoryCapital}
          />
          {hasAccounting && (
            <Suspense fallback={<RestaurantModuleLoading />}>
              <RestaurantAccounting panel={panel} onClose={() => setHasAccounting(false)} />
            </Suspense>
          )}
        </>
      )}
      <YearCloseCard panel={panel} />
      <FinanceWindows panel={panel} />
    </div>
  );
}

/** Reads the store's finances anew each time the page opens, so that it also shows what other devices have sold. */
function useRefreshOnOpening({ settings: { activeStoreId }, actions }: FinanceShell): void {
  const refresh = useEffectEvent(actions.onRefreshFinances);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another store has other money
  useEffect(() => void refresh(), [activeStoreId]);
}
