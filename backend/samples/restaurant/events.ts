/*
 * Turns a short list of events into catering records of the sample restaurant. Each entry's day
 * offset becomes a service time, its dish names become product ids, and its other fields pass
 * unchanged into the form that is saved. An entry with a status is then moved to it in a second
 * step, which needs the id and revision that saving returned.
 */
import type { AskedCateringStatus, CateringDetails } from "../../../src/restaurant/catering/cateringEvent";
import { addTime } from "../../chance";
import { moveCateringEvent, saveCateringEvent } from "../../restaurant/cateringEvents";
import type { Restaurant } from "../../restaurant/openRestaurant";
import { toSampleId } from "../sampleId";

/**
 * The service time depends on the moment at which the sample is added, so an entry holds only an
 * offset in days.
 */
interface SampleEvent extends Omit<Partial<CateringDetails>, "items" | "serviceAt"> {
  inDays: number;
  dishes: Record<string, number>;
  status?: AskedCateringStatus;
}

/** Events that the restaurant cooks for, besides its daily guests. */
const sampleEvents: readonly SampleEvent[] = [
  {
    inDays: 21,
    eventName: "Quince años de Valeria",
    kind: "event",
    customerName: "Marta Rincón",
    customerPhone: "3105550148",
    serviceMode: "on_site",
    venue: "Salón comunal Los Cerezos",
    guestCount: 60,
    notes: "Dos invitadas son alérgicas al huevo.",
    dishes: { "Empanadas x 3": 60, "Ajiaco santafereño": 60, "Flan de café": 58 },
  },
  {
    inDays: 1,
    eventName: "Almuerzo de Andina Seguros",
    customerName: "Jorge Pardo",
    customerPhone: "3125550193",
    serviceMode: "delivery",
    venue: "Calle 72 # 10-34, piso 8",
    guestCount: 12,
    status: "confirmed",
    dishes: { "Bandeja paisa": 7, "Trucha al ajillo": 5, "Jugo de mora": 12 },
  },
  {
    inDays: 5,
    eventName: "Cumpleaños de don Álvaro",
    kind: "scheduled_order",
    customerName: "Lucía Álvarez",
    guestCount: 8,
    status: "canceled",
    dishes: { "Sancocho de gallina": 8 },
  },
];

const DAY_MS = 24 * 60 * 60_000;

/** Adds the events, at noon in Bogotá and with the prices of their day. */
export function addSampleEvents(restaurant: Restaurant): void {
  for (const { inDays, dishes, status, ...details } of sampleEvents) {
    // The first ten characters of an ISO time are its UTC date, to which the fixed hour is added
    // below.
    const day = addTime(restaurant.draft.now, inDays * DAY_MS).slice(0, 10);
    const items = Object.entries(dishes).map(([dish, quantity]) => ({ productId: toSampleId(dish), quantity }));
    // The action id comes from the event's name, so two entries with the same name would share
    // one.
    const form = { ...details, items, serviceAt: `${day}T17:00:00.000Z`, actionId: `sample-${details.eventName}` };
    const { id, revision } = saveCateringEvent(restaurant, form);
    if (status) moveCateringEvent(restaurant, { eventId: id, expectedRevision: revision, status });
  }
}
