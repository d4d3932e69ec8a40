import { listMissingDishes } from "../account/MissingDishes";
import { RestaurantAccountPanel } from "../account/RestaurantAccountPanel";
import { RestaurantCourierPanel } from "../delivery/RestaurantCourierPanel";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { OperationsBoardProps } from "./boardProps";
import type { BoardDialog, BoardView } from "./boardView";
import { CancelDialog } from "./CancelDialog";
import { LineEditorDialog } from "./kitchen/LineEditorDialog";
import { PrintOrderDialog } from "./kitchen/PrintOrderDialog";
import { ReopenDialog } from "./ReopenDialog";

interface BoardWindowProps extends Pick<OperationsBoardProps, "accounts" | "onRefresh"> {
  dialog: BoardDialog;
  orders: readonly RestaurantOrder[];
  view: BoardView;
  isUpdating: boolean;
  refreshing: boolean;
  onClose: () => void;
}

export function BoardWindow({ dialog, orders, accounts, refreshing, onRefresh, ...props }: BoardWindowProps) {
  switch (dialog.name) {
    case "account":
      return (
        accounts && (
          <RestaurantAccountPanel
            {...accounts}
            order={dialog.order}
            missingDishes={listMissingDishes(orders, dialog.order)}
            onRemoveMissing={async (order, line) => props.view.actions.onRemoveMissingLine?.(order, line) ?? false}
            busy={props.isUpdating}
            refreshing={refreshing}
            onRefresh={onRefresh}
            onClose={props.onClose}
          />
        )
      );
    case "cancel":
      return <CancelDialog {...props} order={dialog.order} />;
    case "reopen":
      return <ReopenDialog {...props} order={dialog.order} />;
    case "courier":
      return (
        <RestaurantCourierPanel
          order={dialog.order}
          busy={props.isUpdating}
          onAssign={props.view.actions.onDeliveryAssign}
          onClose={props.onClose}
        />
      );
    case "line":
      return <LineEditorDialog {...props} dialog={dialog} />;
    case "print":
      return <PrintOrderDialog {...props} dialog={dialog} />;
  }
}
