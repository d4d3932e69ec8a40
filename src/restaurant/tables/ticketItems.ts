import { toFields } from "../../core/rules/cloudValues";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { normalizeTableOrderItems, type TableOrderItem } from "../guest/tableOrderItems";

/** A dish as a waiter notes it: with what the kitchen has to know, and who gets it. */
export interface TicketItem extends TableOrderItem {
  name: string;
  note: string;
  seatLabel: string;
}

export const normalizeTicketItems = (items: unknown): TicketItem[] =>
  asArray(items).flatMap((item) => {
    const { name, note, seatLabel } = toFields(item);
    const details = {
      name: sanitizePlainText(name, 80),
      note: sanitizePlainText(note, 240),
      seatLabel: sanitizePlainText(seatLabel, 40),
    };
    return normalizeTableOrderItems([item]).map((dish) => ({ ...dish, ...details }));
  });
