import type { TicketPrintType } from "../../../restaurant/operations/operationsState";
import { operationActions } from "../../actions/restaurantOperations";
import { listRestaurantOrders } from "./kitchen";

/** What came out of the device's printer since somebody last looked. */
let paper: string[] = [];

const { prototype } = window.HTMLIFrameElement;
const readView = Object.getOwnPropertyDescriptor(prototype, "contentWindow")?.get;
Object.defineProperty(prototype, "contentWindow", {
  get(this: HTMLIFrameElement) {
    const view: Window | null = readView?.call(this);
    if (view) Object.assign(view, { focus() {}, print: () => paper.push(readLines(view)) });
    return view;
  },
});

const readLines = ({ document: { body } }: Window) => (body.textContent ?? "").replace(/\s*\n\s*/g, "\n").trim();

interface TicketPress {
  stationId?: string;
  reason?: string;
  printType?: TicketPrintType;
  /** Of the same button, while the printer takes its time. */
  presses?: number;
}

/** Gives the tickets that come out. */
export async function printTicket(orderId: string, press: TicketPress = {}): Promise<string[]> {
  const { stationId = "all", reason = "", printType, presses = 1 } = press;
  const order = listRestaurantOrders().find(({ id }) => id === orderId);
  if (!order) throw new Error(`The board doesn't show ${orderId}.`);
  const print = () => operationActions.onPrintOrder(order, stationId, reason, { printType });
  paper = [];
  await Promise.all(Array.from({ length: presses }, print));
  return paper;
}
