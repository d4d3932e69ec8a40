import { useMemo } from "react";
import type { OperationActions } from "./operationsState";

/** The actions for the cards. The object stays the same until the shell passes another function. */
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
