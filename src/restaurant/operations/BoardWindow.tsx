import { RestaurantCourierPanel } from "../delivery/RestaurantCourierPanel";
import type { BoardDialog, BoardView } from "./boardView";
import { CancelDialog } from "./CancelDialog";
import { LineEditorDialog } from "./kitchen/LineEditorDialog";
import { PrintOrderDialog } from "./kitchen/PrintOrderDialog";
import { ReopenDialog } from "./ReopenDialog";

interface BoardWindowProps {
  dialog: BoardDialog;
  view: BoardView;
  isUpdating: boolean;
  onClose: () => void;
}

export function BoardWindow({ dialog, ...props }: BoardWindowProps) {
  switch (dialog.name) {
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
