import type { KitchenLine } from "../../kitchen/kitchenLines";
import type { CardPartProps } from "../boardView";

interface TicketButtonsProps extends CardPartProps {
  /** Those that the card shows. */
  lines: readonly KitchenLine[];
}

/** Before a card's status buttons: what is done with the whole ticket, and its prints. */
export function TicketButtons(_props: TicketButtonsProps) {
  return null;
}
