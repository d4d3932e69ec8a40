import { useMemo } from "react";
import type { OperationActions } from "./operationsState";

/** What cards may ask for. It is another one only when the shell hands over another function. */
export function useBoardActions(props: Partial<OperationActions>): Partial<OperationActions> {
  const {
    onStatusChange,
    onLineUpdate,
    onTicketUpdate,
    onRemoveMissingLine,
    onDishSoldOut,
    onPrintOrder,
    onDeliveryAssign,
  } = props;
  return useMemo(
    () => ({
      onStatusChange,
      onLineUpdate,
      onTicketUpdate,
      onRemoveMissingLine,
      onDishSoldOut,
      onPrintOrder,
      onDeliveryAssign,
    }),
    [onStatusChange, onLineUpdate, onTicketUpdate, onRemoveMissingLine, onDishSoldOut, onPrintOrder, onDeliveryAssign],
  );
}
