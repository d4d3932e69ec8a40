/*
 * Draws the head of the orders board, with its title, refresh button and choice of area, and a
 * separate row for the choice of channel. Neither keeps any state: a choice goes up through
 * `onChange`, and the new value comes back as a prop. Both are memoized with hasSameContent in
 * place of React's shallow comparison of props.
 */
import { RefreshCw } from "lucide-react";
import { memo } from "react";
import { hasSameContent } from "../../core/rules/fingerprint";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { PageHead } from "../../ui/PageHead";
import type { OrderSourceFilter } from "../orders/orderQueue";
import type { BoardFilters } from "./boardFilters";
import type { OperationsBoardProps } from "./boardProps";
import type { AreaDescription, OrderCounts } from "./operationAreas";

interface BoardHeadProps extends Pick<OperationsBoardProps, "refreshing" | "hasNews" | "onRefresh"> {
  area: AreaDescription;
  /**
   * With an empty list the row of areas is left out, and only the title and the refresh button
   * remain.
   */
  areas: readonly AreaDescription[];
  /** Empty until this device has read orders. */
  counts: Partial<OrderCounts>;
  /**
   * Gets only the filter that was changed, such as `{ area: id }`, so the receiver has to keep the
   * others.
   */
  onChange: (filters: Partial<BoardFilters>) => void;
}

/** Stays visible, so that somebody who has scrolled through the orders can still change the area and ask for news. */
export const BoardHead = memo(function BoardHead(props: BoardHeadProps) {
  const { area, areas, counts, refreshing = false, hasNews = false, onRefresh, onChange } = props;
  // The negative side margins and the equal padding cancel out: the background reaches past the
  // column on both sides, so orders scrolling beneath don't show there, while the content stays in
  // line with the rest.
  return (
    <div className="sticky top-0 z-10 -mx-3 flex flex-col gap-2 border-line border-b bg-app px-3 pt-3 pb-2 sm:-mx-4 sm:px-4 sm:pt-4">
      <PageHead
        // The text keeps its place, so that nothing moves under somebody's finger.
        over={hasNews ? "Hay novedades" : "Quorvi Restaurantes"}
        icon={area.icon}
        title={area.title}
        actions={<RefreshButton refreshing={refreshing} hasNews={hasNews} onRefresh={onRefresh} />}
      />
      {areas.length > 0 && (
        <QuorviSegmentedControl
          aria-label="Área de operación"
          data-quorvi-operation-area-filter="true"
          value={area.id}
          onChange={(id) => onChange({ area: id })}
          options={areas.map(({ id, icon, label, source }) => ({ value: id, icon, label, count: counts[source] }))}
          className={SIDEWAYS}
        />
      )}
    </div>
  );
}, hasSameContent);

function RefreshButton({
  refreshing,
  hasNews,
  onRefresh,
}: Pick<OperationsBoardProps, "refreshing" | "hasNews" | "onRefresh">) {
  // The news has to be in the label, because the dot that shows it is an empty span with nothing
  // to read out.
  const label = hasNews ? "Actualizar pedidos: hay novedades" : "Actualizar pedidos";
  // Without `onRefresh` the button is disabled. While loading, both the label and the text change,
  // and the dot goes away with the idle text. `relative` makes the button the frame that the dot's
  // offsets are measured from. On narrow screens "pedidos" is hidden, but the label still says it.
  return (
    <QuorviSecondaryButton
      data-quorvi-restaurant-refresh="true"
      icon={RefreshCw}
      loading={refreshing}
      disabled={!onRefresh}
      aria-label={refreshing ? "Actualizando pedidos" : label}
      onClick={onRefresh}
      className="relative ml-auto"
    >
      {refreshing ? (
        "Actualizando…"
      ) : (
        <span>
          Actualizar<span className="max-sm:hidden"> pedidos</span>
          {hasNews && <span className="absolute -top-1.5 -right-1.5 size-4 rounded-full border-2 border-app bg-info" />}
        </span>
      )}
    </QuorviSecondaryButton>
  );
}

interface ChannelFilterProps {
  channel: OrderSourceFilter;
  counts: BoardHeadProps["counts"];
  onChange: (filters: Partial<BoardFilters>) => void;
}

/** Chooses which orders the till looks after. */
export const ChannelFilter = memo(function ChannelFilter({ channel, counts, onChange }: ChannelFilterProps) {
  // Before any orders have been read, `counts` is empty and each option gets an undefined count
  // rather than 0. SIDEWAYS is declared further down, which works because it is read only on
  // rendering, after the module has been evaluated.
  return (
    <div data-quorvi-cashier-filter-row="true">
      <QuorviSegmentedControl
        aria-label="Canal de pedidos"
        data-quorvi-operation-channel-filter="true"
        value={channel}
        onChange={(chosen) => onChange({ channel: chosen })}
        options={[
          { value: "all", label: "Todos por llegada", count: counts.all },
          { value: "table", label: "Mesas", count: counts.table },
          { value: "pickup", label: "Para llevar", count: counts.pickup },
          { value: "delivery", label: "Domicilios", count: counts.delivery },
        ]}
        className={SIDEWAYS}
      />
    </div>
  );
}, hasSameContent);

/** All choices stand on one line, each as wide as a thumb. The rest is reached by scrolling. */
const SIDEWAYS = "[&>div]:sideways-row [&>div]:flex-nowrap [&_button]:min-w-30 [&_button]:whitespace-nowrap";
