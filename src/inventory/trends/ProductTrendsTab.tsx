/*
 * Lets the user pick a period and step through time, and shows a card for each product's trend in
 * it. The period and its anchor date are the page's only state; together with the products and
 * sales they go to useProductTrends, which returns nothing until the figures are ready. The status
 * line, the loading notice, the empty notices and the cards all follow from that one result. A
 * device that lacks some sales still shows its figures, with a warning above them.
 */
import { ChevronLeft, ChevronRight, TrendingUp } from "lucide-react";
import { useMemo, useState } from "react";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { READING_SALES } from "../../sales/records/orderCount";
import { BackButton } from "../../ui/controls/BackButton";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { IncompleteFigures } from "../../ui/feedback/IncompleteFigures";
import { CardList } from "../../ui/longList/CardList";
import { PageHead } from "../../ui/PageHead";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { ProductTrendCard } from "./ProductTrendCard";
import {
  formatTrendPeriodLabel,
  isCurrentTrendPeriod,
  shiftTrendAnchor,
  type TrendPeriod,
  trendPeriodOptions,
} from "./trendPeriods";
import { getTrendTexts } from "./trendTexts";
import { type SoldRecords, useProductTrends } from "./useProductTrends";

export interface ProductTrendsTabProps {
  activeInventory: readonly InventoryProduct[];
  /**
   * Sales and orders together, since paid orders count in the figures, too.
   */
  sold: SoldRecords;
  /** Whether the device has all of them. Any that it lacks would be missing in every figure. */
  salesOnDevice?: "reading" | "whole" | "partial";
  restaurantMode?: boolean;
  /** Returns to the inventory, which led to this page. */
  onBack?: () => void;
}

/** Shows how each product sold in a day, a month, a year or overall. */
export function ProductTrendsTab(props: ProductTrendsTabProps) {
  // A caller that says nothing about the sales vouches that all of them are there.
  const { activeInventory, salesOnDevice = "whole", restaurantMode = false } = props;
  const texts = getTrendTexts(restaurantMode);
  // Period and date are kept in one state, so that no render combines a new period with the old
  // date.
  const [{ period, anchorDate }, setChoice] = useState(() => startAt("month"));
  // Keeps the same array until the inventory changes, so that stepping through periods doesn't
  // hand the calculation a new list each time.
  const products = useMemo(() => activeInventory.filter(isRegularProductItem), [activeInventory]);
  // Withholding the sales keeps the result empty, so the status says that they are being read and
  // no partial figures appear.
  const sold = salesOnDevice === "reading" ? undefined : props.sold;
  const read = useProductTrends({ products, sold, period, anchorDate });
  // Takes -1 or 1 and moves by one whole period of the chosen kind. From 31 March, a step back by
  // month leads to 1 February.
  const move = (direction: number) =>
    setChoice({ period, anchorDate: shiftTrendAnchor(period, anchorDate, direction) });
  // The empty notices exclude each other: without products only the first one shows, and the one
  // about sales needs at least one product. Both wait for the result, so neither flashes up during
  // the calculation. For "all", both step buttons are hidden.
  return (
    <div data-quorvi-trends-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <PageHead
        icon={TrendingUp}
        title={texts.title}
        text={texts.note}
        back={props.onBack && <BackButton label={texts.back} onClick={props.onBack} />}
      />
      <QuorviTabs
        aria-label="Periodo de tendencias"
        value={period}
        onChange={(chosen) => setChoice(startAt(chosen))}
        options={trendPeriodOptions}
      />
      <div className="flex items-center gap-2 rounded-card border border-line bg-surface p-2">
        <StepButton label="Periodo anterior" isHidden={period === "all"} onPress={() => move(-1)} />
        <div className="min-w-0 flex-1 text-center">
          <p className="font-semibold first-letter:uppercase">{formatTrendPeriodLabel(period, anchorDate)}</p>
          <p role="status" className="text-muted text-small tabular-nums">
            {read ? texts.countSales(read.salesCount) : READING_SALES}
          </p>
        </div>
        <StepButton
          label="Periodo siguiente"
          isHidden={isCurrentTrendPeriod(period, anchorDate)}
          onPress={() => move(1)}
        />
      </div>
      {salesOnDevice === "partial" && <IncompleteFigures />}
      {!read && <ScreenLoading label="Calculando tendencias..." />}
      {read && products.length === 0 && <EmptyPlace text={texts.noProducts} />}
      {read?.salesCount === 0 && products.length > 0 && <EmptyPlace text={texts.noSales} />}
      <CardList items={read?.trends ?? []} readKey={({ product }) => product.id}>
        {(trend) => (
          <ProductTrendCard trend={trend} texts={texts} hasAverages={period === "year" || period === "all"} />
        )}
      </CardList>
    </div>
  );
}

/**
 * The date is read at each call, so a tab chosen in a past month leads back to the period that
 * contains today.
 */
const startAt = (period: TrendPeriod) => ({ period, anchorDate: new Date() });

/** A hidden button keeps its space, so that the label stays in the middle. */
function StepButton({ label, isHidden, onPress }: { label: string; isHidden: boolean; onPress: () => void }) {
  // The label decides the arrow: exactly "Periodo anterior" points left, any other text right.
  // Whoever rewords that label has to change it here as well.
  const icon = label === "Periodo anterior" ? ChevronLeft : ChevronRight;
  return (
    <QuorviSecondaryButton
      icon={icon}
      aria-label={label}
      title={label}
      disabled={isHidden}
      onClick={onPress}
      className={`px-3! ${isHidden ? "invisible" : ""}`}
    />
  );
}
