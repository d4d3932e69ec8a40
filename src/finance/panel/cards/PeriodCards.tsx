import type { FinancePanel } from "../financePanel";
import type { FinancePeriod } from "../periods";
import { type FinancePeriodChoice, useFinancePeriodChoice } from "../viewChoices";
import { Amount } from "./Amount";
import { PeriodCard } from "./PeriodCard";

interface PeriodCardsProps {
  panel: FinancePanel;
  /** Belongs to the page, since other figures follow it too. */
  profitPeriod: FinancePeriodChoice;
}

/** Shows profit and sales, each for a period of its own. Both lead to the sales behind them. */
export function PeriodCards({ panel: { shell, figures, show }, profitPeriod }: PeriodCardsProps) {
  const salesPeriod = useFinancePeriodChoice("sales");
  const { restaurantMode } = shell.settings;
  const open = ({ kind, offset }: FinancePeriod) => show({ salesHistory: { kind, offset } });
  return (
    <>
      <PeriodCard
        subject={restaurantMode ? "Utilidad" : "Ganancias"}
        period={profitPeriod}
        amount={<Amount>{figures.sumPeriod(profitPeriod)?.profit}</Amount>}
        onCredit={figures.sumOpenCredit(profitPeriod)?.profit}
        link={restaurantMode ? "ver historial de cobros y pedidos" : "ver historial de ventas"}
        onOpen={() => open(profitPeriod)}
      />
      <PeriodCard
        subject="Ventas"
        period={salesPeriod}
        amount={<Amount>{figures.sumPeriod(salesPeriod)?.revenue}</Amount>}
        onCredit={figures.sumOpenCredit(salesPeriod)?.revenue}
        link="ver historial de ventas"
        onOpen={() => open(salesPeriod)}
      />
    </>
  );
}
