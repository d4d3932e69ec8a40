import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { CardList } from "../../ui/longList/CardList";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { NOTICE } from "./BoardNotices";
import type { OperationsBoardProps } from "./boardProps";
import { KitchenPass } from "./kitchen/KitchenPass";
import { KitchenSummary } from "./kitchen/KitchenSummary";
import { OrderCard } from "./OrderCard";
import { nameTable } from "./tables/occupiedTables";
import type { Board } from "./useBoard";
import { useSteadyPlace } from "./useSteadyPlace";

const readOrderKey = ({ id, orderNumber }: RestaurantOrder) => id || orderNumber;

interface OrderQueueProps
  extends Pick<
    OperationsBoardProps,
    "onStatusChange" | "onRefresh" | "onLoadMore" | "hasMore" | "refreshing" | "updatingOrderId"
  > {
  board: Board;
  /** True until this device has read orders: nothing says before that there are none. */
  isUnread: boolean;
}

/** The area's orders as they came, or what the kitchen makes of them. */
export function OrderQueue({ board, isUnread, ...props }: OrderQueueProps) {
  const { area, areaOrders, filters, kitchenMode = "tickets", tickets, shownTable } = board;
  const { showsCanceled } = filters;
  return (
    // A table's few orders, or those that are still to be read, leave room to scroll their heading up.
    <section aria-labelledby="operation-queue" className={`flex flex-col gap-3 ${shownTable ? "min-h-[80dvh]" : ""}`}>
      <header ref={board.queueHead} className="flex scroll-mt-56 flex-wrap items-center gap-2 sm:scroll-mt-36">
        <div className="min-w-0 grow basis-full sm:basis-0">
          <h2 id="operation-queue" className="font-semibold text-title">
            {shownTable ? `Comandas · ${nameTable(shownTable)}` : area.queueTitle}
          </h2>
          <p className="text-muted max-sm:hidden">
            {shownTable
              ? "Mostrando solo las comandas cargadas de esta mesa, ordenadas por hora de llegada."
              : "Ordenadas por hora de llegada. Actualiza cuando necesites consultar novedades."}
          </p>
        </div>
        {!isUnread && (
          <QuorviStatusBadge
            tone={showsCanceled ? "danger" : "info"}
            label={`${tickets.length} ${showsCanceled ? "anuladas" : "visibles"}`}
          />
        )}
        <QuorviSecondaryButton
          onClick={() => board.changeFilters({ showsCanceled: !showsCanceled })}
          className={`ml-auto ${showsCanceled ? "text-bad" : ""}`}
        >
          {showsCanceled ? "Volver a pendientes" : "Ver anuladas"}
        </QuorviSecondaryButton>
      </header>
      {tickets.length > 0 && !props.onStatusChange && (
        <p className={NOTICE}>
          Los pedidos están en modo consulta y no admiten cambios en este momento. Actualiza o pide a un administrador
          revisar los permisos de operación.
        </p>
      )}
      {isUnread && <UnreadOrders {...props} />}
      {!isUnread && kitchenMode === "all_day" && (
        <KitchenSummary orders={areaOrders} stationId={filters.stationId} now={board.now} />
      )}
      {!isUnread && kitchenMode === "expeditor" && <KitchenPass orders={areaOrders} />}
      {!isUnread && kitchenMode === "tickets" && <Tickets board={board} {...props} />}
      {props.hasMore && (
        <QuorviSecondaryButton loading={props.refreshing} disabled={!props.onLoadMore} onClick={props.onLoadMore}>
          Cargar más pedidos
        </QuorviSecondaryButton>
      )}
    </section>
  );
}

function UnreadOrders({ refreshing, onRefresh }: Pick<OrderQueueProps, "refreshing" | "onRefresh">) {
  if (refreshing) return <ScreenLoading label="Cargando pedidos..." />;
  return (
    <EmptyPlace
      title="Este dispositivo aún no ha leído los pedidos."
      text="Aparecen en cuanto haya conexión."
      action={onRefresh && { label: "Actualizar pedidos", open: onRefresh }}
    />
  );
}

function Tickets({ board, onRefresh, updatingOrderId }: Omit<OrderQueueProps, "isUnread">) {
  const { area, tickets, view, focused, shownTable } = board;
  const cards = useSteadyPlace<HTMLDivElement>(tickets.map(readOrderKey).join());
  if (tickets.length === 0 && shownTable) {
    return (
      <EmptyPlace
        title={`No hay comandas abiertas para ${nameTable(shownTable)}.`}
        text="Puedes volver a la vista completa de la sala."
        action={{ label: "Ver todas las mesas", open: () => board.selectTable("") }}
      />
    );
  }
  const elsewhere = board.filters.showsCanceled ? 0 : board.counts.all;
  if (tickets.length === 0 && area.id === "cashier" && elsewhere > 0) {
    return (
      <EmptyPlace
        title="No hay pedidos en este canal."
        text={elsewhere === 1 ? "Hay 1 pedido en otro." : `Hay ${elsewhere} pedidos en otros.`}
        action={{ label: "Ver todos por llegada", open: () => board.changeFilters({ channel: "all" }) }}
      />
    );
  }
  if (tickets.length === 0) {
    return (
      <EmptyPlace
        title={area.emptyText}
        text="Actualiza cuando quieras consultar novedades."
        action={onRefresh && { label: "Actualizar pedidos", open: onRefresh }}
      />
    );
  }
  return (
    <div ref={cards}>
      <CardList items={tickets} readKey={readOrderKey} soughtKey={focused.isSought ? focused.orderId : undefined}>
        {(order) => (
          <OrderCard
            order={order}
            view={view}
            isUpdating={order.id === updatingOrderId}
            isFocused={order.id === focused.orderId}
            isSought={focused.isSought && order.id === focused.orderId}
            onFound={focused.onFound}
          />
        )}
      </CardList>
    </div>
  );
}
