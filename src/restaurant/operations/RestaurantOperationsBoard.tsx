import { DueEvents } from "../catering/DueEvents";
import { BoardHead, ChannelFilter } from "./BoardHead";
import { BoardNotices } from "./BoardNotices";
import { BoardTools } from "./BoardTools";
import { BoardWindow } from "./BoardWindow";
import type { OperationsBoardProps } from "./boardProps";
import { BoardTime } from "./boardView";
import { KitchenControls } from "./kitchen/KitchenControls";
import { OrderQueue } from "./OrderQueue";
import { GuestsAtDoor } from "./tables/GuestsAtDoor";
import { ServiceRequests } from "./tables/ServiceRequests";
import { TableOccupancy } from "./tables/TableOccupancy";
import { useBoard } from "./useBoard";

/** The restaurant's work as it goes on, with a queue for each kind of it. It reads nothing by itself. */
export default function RestaurantOperationsBoard(props: OperationsBoardProps) {
  const board = useBoard(props);
  const { area, filters, changeFilters, kitchenMode, view, dialog } = board;
  const isUnread = props.lastUpdatedAt === "" && board.countedOrders.length === 0;
  const counts = isUnread ? {} : board.counts;
  return (
    <BoardTime value={board.now}>
      <div
        data-quorvi-restaurant-operations="true"
        className="mx-auto flex w-full max-w-7xl flex-col gap-4 px-3 pb-3 sm:px-4 sm:pb-4"
      >
        <BoardHead
          area={area}
          areas={board.areas}
          counts={counts}
          refreshing={props.refreshing}
          hasNews={props.hasNews}
          onRefresh={props.onRefresh}
          onChange={changeFilters}
        />
        <div className="flex items-center justify-between gap-3">
          <p className="min-w-0 text-muted">
            <span className="max-sm:hidden">{area.description} </span>
            {props.lastUpdatedAt && `Última actualización: ${props.lastUpdatedAt}`}
          </p>
          {(area.id === "kitchen" || area.id === "cashier") && props.menuTool}
        </div>
        <BoardNotices {...props} />
        {area.id === "cashier" && <DueEvents events={props.dueEvents} onActivate={props.onActivateEvent} />}
        {(area.id === "cashier" || area.id === "tables") && (
          <>
            <ServiceRequests {...props} />
            <GuestsAtDoor {...props} />
          </>
        )}
        {area.id === "tables" && (board.tables.length > 0 || !isUnread) && (
          <TableOccupancy
            tables={board.tables}
            orders={board.countedOrders}
            hasMore={props.hasMore}
            serviceRequests={props.serviceRequests}
            diningRooms={props.diningRooms}
            selected={board.shownTable}
            onSelect={board.selectTable}
            onRefresh={props.onRefresh}
          />
        )}
        {area.id === "cashier" && <ChannelFilter channel={filters.channel} counts={counts} onChange={changeFilters} />}
        {kitchenMode && (
          <KitchenControls
            orders={board.areaOrders}
            stations={view.stations}
            stationId={filters.stationId}
            mode={kitchenMode}
            onChange={changeFilters}
          />
        )}
        <OrderQueue {...props} board={board} isUnread={isUnread} />
        <BoardTools
          area={area.id}
          advancedOperationsEnabled={props.advancedOperationsEnabled}
          pilotMetricsRows={props.pilotMetricsRows}
          deviceAdapters={props.deviceAdapters}
          isOnline={props.isOnline}
          tillTools={props.tillTools}
          onFindClosedOrder={props.onFindClosedOrder}
          openAccount={board.openAccount}
        />
      </div>
      {dialog && (
        <BoardWindow
          dialog={dialog}
          orders={props.orders ?? []}
          view={view}
          isUpdating={dialog.order.id === props.updatingOrderId}
          accounts={props.accounts}
          refreshing={props.refreshing ?? false}
          onRefresh={props.onRefresh}
          onClose={board.closeDialog}
        />
      )}
    </BoardTime>
  );
}
