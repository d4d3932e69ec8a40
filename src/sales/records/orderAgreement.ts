import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getCustomOrderBalanceDue, hasCustomOrderBalanceDue, isVoid } from "../../core/rules/orderState";
import { firstText, slugify, toText } from "../../core/rules/text";
import { parseIsoDateAtNoon } from "../../ui/controls/calendarDates";
import { isLeftToCarrier } from "../parcel/envios99Guide";
import { type FormAnswerRow, getOrderFormAnswers } from "./formAnswers";
import { getOrderCustomerName } from "./orderCustomer";
import { orderHasShipping } from "./orderStatus";

/** What was agreed on with a customer. Whoever makes the order, brings it or is asked about it reads the same. */
interface OrderAgreement {
  customerName: string;
  /** Where the store's own courier brings it; empty for what is fetched, and for a carrier, which goes by its label. */
  deliveryAddress: string;
  /** The promised day, as YYYY-MM-DD; empty without a promise. */
  dueDate: string;
  notes: string;
  /** What is still to be paid of work that was paid in part. */
  balanceDue: number;
}

export const readOrderAgreement = (order: Fields): OrderAgreement => ({
  customerName: getOrderCustomerName(order),
  deliveryAddress: isBroughtByStore(order) ? findOrderDeliveryAddress(order) : "",
  dueDate: readDueDate(order),
  notes: joinOrderNotes(order),
  balanceDue: hasCustomOrderBalanceDue(order) && !isVoid(order) ? getCustomOrderBalanceDue(order) : 0,
});

const isBroughtByStore = (order: Fields) =>
  orderHasShipping(order) && order.deliveryMode !== "pickup" && !isLeftToCarrier(order);

/** The promised day alone, for long lists: reading an address takes ten times as long. */
export function readDueDate({ customOrder }: Fields): string {
  const day = toText(toFields(customOrder).dueDate).trim().slice(0, 10);
  // The 30th of February would be a day in March.
  return parseIsoDateAtNoon(day)?.getDate() === Number(day.slice(8)) ? day : "";
}

/** What was noted at the till. */
export const getTillNote = ({ orderNote, note, notes }: Fields): string => firstText(orderNote, note, notes);

/** What was noted at the till, and below it what was added for whoever makes it. */
export function joinOrderNotes(order: Fields): string {
  const notes = [getTillNote(order), firstText(toFields(order.customOrder).note)];
  return [...new Set(notes)].filter(Boolean).join("\n");
}

/** The address for the delivery. What the buyer answered for this order comes before what is known of them. */
export function findOrderDeliveryAddress(order: Fields): string {
  const answer = getOrderFormAnswers(order).find(namesAddress);
  const { customerAddress, address, deliveryAddress } = order;
  return (
    answer?.value ??
    firstText(
      toFields(order.shipping).address,
      toFields(order.customerSnapshot).address,
      ...[customerAddress, address, deliveryAddress],
    )
  );
}

/** The buyer's answers once somebody has typed another address: the order would still go to the answered one otherwise. */
export function readdressAnswers(order: Fields, address: string): { formAnswers?: FormAnswerRow[] } {
  const answers = getOrderFormAnswers(order);
  const former = answers.find(namesAddress);
  return former
    ? { formAnswers: answers.map((answer) => (answer === former ? { ...answer, value: address } : answer)) }
    : {};
}

/** What else is asked of an address: whose mail or invoice it is for, or what helps to find the door. */
const BESIDE_ADDRESS = /correo|mail|factura|(complement|indicaci|instrucci|observaci|referencia).*direccion/;
const NAMES_STREET = /^(calle|cll?|carrera|cra?|kra?|avenida|av|diagonal|dg|transversal|tv|manzana|mz|vereda)(?![a-z])/;

function namesAddress({ id, label, value }: FormAnswerRow): boolean {
  const question = slugify(`${id} ${label}`);
  if (value === "" || BESIDE_ADDRESS.test(question)) return false;
  if (/address|direccion|(donde|lugar|sitio|punto).*entrega/.test(question)) return true;
  // Shops also ask when the delivery is to come, who receives it, and what the doorman has to know.
  return question.includes("entrega") && NAMES_STREET.test(slugify(value));
}
