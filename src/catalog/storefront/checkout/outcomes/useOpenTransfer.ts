import { useMemo } from "react";
import { useMinute } from "../../../../ui/useMinute";
import type { TransferInstructions } from "../checkoutRecords";
import { letTimePass } from "./openTransfer";

/**
 * Returns the instructions with the time that is left now. Buyers switch to their bank's application, and come back to
 * a page that stayed open.
 */
export function useOpenTransfer(transfer: TransferInstructions): TransferInstructions {
  const minute = useMinute();
  const received = useMemo(() => ({ transfer, time: Date.now() }), [transfer]);
  return letTimePass(received.transfer, Math.max(0, minute - received.time));
}
