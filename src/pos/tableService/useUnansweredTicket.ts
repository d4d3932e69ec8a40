import { useEffect } from "react";
import { usePosStores } from "../state/PosSaleProvider";
import { keepUnansweredTicket } from "./sendTicket";

/** Sees to a ticket that the page was closed with, once the sale is back on the screen. */
export function useUnansweredTicket(): void {
  const stores = usePosStores();
  useEffect(() => void keepUnansweredTicket(stores), [stores]);
}
