/*
 * Keeps a restaurant's events on the screen in step with the cloud. Saving, moving and activating
 * all run through `change`, which gets the work and the text for its failure; the work returns the
 * text for its success. Each sends the revision it knows, then puts the event from the answer into
 * the list, so that the next request starts from the new revision. The list is replaced as a whole
 * only by loading.
 */
import { useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, compareTexts } from "../../core/rules/text";
import { awaitAnswer } from "../operations/shellServices";
import { useCloudList } from "../operations/useCloudList";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { ACTIVATION_FAULT, activateEvent } from "./activateEvent";
import { type AskedCateringStatus, type CateringEvent, readCateringEvent } from "./cateringEvent";
import { buildCateringActionId, type CateringQuote } from "./cateringQuote";

const changeNotices: Readonly<Record<AskedCateringStatus, string>> = {
  confirmed: "Cotización confirmada.",
  completed: "Evento completado.",
  canceled: "Evento cancelado.",
};

/**
 * Puts an event in its place by the time of its service. One that was just saved comes after others of the same time.
 */
const insertEvent = (events: readonly CateringEvent[], saved: CateringEvent): CateringEvent[] =>
  [...events.filter(({ id }) => id !== saved.id), saved].sort((one, other) =>
    compareTexts(one.serviceAt, other.serviceAt),
  );

/** A restaurant's events, and what is done with them: in the cloud, and one thing after the other. */
export function useCateringEvents({ account, showNotification }: RestaurantHub) {
  // Undefined means not loaded yet, which is different from an empty list of a restaurant without
  // events.
  const [events, setEvents] = useState<readonly CateringEvent[]>();
  const { load, change, ...state } = useCloudList({
    ask: () => restaurantClient.restaurantCateringList({ ...account }),
    show: (answer) => setEvents(asArray(answer.events).map(readCateringEvent)),
    texts: { read: "Eventos y pedidos programados actualizados.", unread: "No fue posible consultar los eventos." },
    showNotification,
  });

  // Swaps the event where it stands, without sorting again. Before the list is loaded it does
  // nothing.
  const showChanged = (changed: CateringEvent) =>
    setEvents((before) => before?.map((event) => (event.id === changed.id ? changed : event)));

  return {
    /** Missing until they are loaded. */
    events,
    ...state,
    load,

    /** `actionId` stays the same for as long as the form is open. */
    save: ({ id = "", revision = 0, ...quote }: CateringQuote, actionId: string) =>
      change(async () => {
        // The form's time has no zone and is read by the device's clock. An unreadable one throws
        // here, before anything is sent.
        const serviceAt = new Date(quote.serviceAt).toISOString();
        const request = {
          ...account,
          ...quote,
          id,
          revision,
          eventId: id,
          expectedRevision: revision,
          serviceAt,
          actionId,
        };
        const answer = toFields(await awaitAnswer(restaurantClient.restaurantCateringSave(request)));
        const saved = readCateringEvent(answer.event);
        // Without a loaded list there is nothing to insert into: a list of one would pass for all
        // the events.
        setEvents((before) => before && insertEvent(before, saved));
        // In that case the whole list is fetched instead. It isn't awaited, so the save doesn't
        // wait for it.
        if (!events) void load({ isQuiet: true });
        return "Cotización guardada sin reservar existencias de insumos.";
      }, "No fue posible guardar la cotización."),

    move: ({ id, revision }: CateringEvent, status: AskedCateringStatus) =>
      change(async () => {
        // Unlike `save`, each call makes a new `actionId`, with the status as its prefix, such as
        // "confirmed_" and an id.
        const asked = { eventId: id, expectedRevision: revision, status, actionId: buildCateringActionId(status) };
        const request = { ...account, ...asked };
        const answer = toFields(await awaitAnswer(restaurantClient.restaurantCateringUpdateStatus(request)));
        showChanged(readCateringEvent(answer.event));
        return changeNotices[status];
      }, "No fue posible actualizar el evento."),

    /** Makes its order. */
    activate: (event: CateringEvent) =>
      change(async () => {
        const activated = await activateEvent(account, event);
        showChanged(activated.event);
        return activated.notice;
      }, ACTIVATION_FAULT),
  };
}

/**
 * Taken from the hook itself, so that it follows whatever the hook returns.
 */
export type CateringEvents = ReturnType<typeof useCateringEvents>;
