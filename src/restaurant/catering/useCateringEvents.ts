import { useEffect, useEffectEvent, useRef, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure, readRefusal } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, compareTexts } from "../../core/rules/text";
import { awaitAnswer } from "../operations/shellServices";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { ACTIVATION_FAULT, activateEvent } from "./activateEvent";
import { type AskedCateringStatus, type CateringEvent, readCateringEvent } from "./cateringEvent";
import { buildCateringActionId, type CateringQuote } from "./cateringQuote";

const changeNotices: Readonly<Record<AskedCateringStatus, string>> = {
  confirmed: "Cotización confirmada.",
  completed: "Evento completado.",
  canceled: "Evento cancelado.",
};

/** By the time of their service. One that was saved just now comes after the others of its time. */
const insertEvent = (events: readonly CateringEvent[], saved: CateringEvent): CateringEvent[] =>
  [...events.filter(({ id }) => id !== saved.id), saved].sort((one, other) =>
    compareTexts(one.serviceAt, other.serviceAt),
  );

/** A restaurant's events, and what is done with them: in the cloud, and one thing after the other. */
export function useCateringEvents({ account, showNotification }: RestaurantHub) {
  const [events, setEvents] = useState<readonly CateringEvent[]>();
  const [isLoading, setLoading] = useState(false);
  const [isBusy, setBusy] = useState(false);
  /** Known at once, where the state comes with the next drawing. */
  const running = useRef({ reading: false, change: false });
  const changeCount = useRef(0);

  const load = async ({ isQuiet = false } = {}) => {
    if (running.current.reading) return;
    running.current.reading = true;
    setLoading(true);
    try {
      let [count, answer] = [-1, {}];
      // What was read while something changed may know nothing of it.
      while (count !== changeCount.current) {
        count = changeCount.current;
        answer = toFields(await awaitAnswer(restaurantClient.restaurantCateringList({ ...account })));
      }
      setEvents(asArray(toFields(answer).events).map(readCateringEvent));
      if (!isQuiet) showNotification("Eventos y pedidos programados actualizados.");
    } catch (error) {
      showNotification(describeFailure(error, "No fue posible consultar los eventos."), "error");
    }
    running.current.reading = false;
    setLoading(false);
  };
  const loadAtFirst = useEffectEvent(() => void load({ isQuiet: true }));
  useEffect(() => loadAtFirst(), []);

  /** True where it is done. */
  const change = async (act: () => Promise<string>, fault: string): Promise<boolean> => {
    if (running.current.change) return false;
    running.current.change = true;
    setBusy(true);
    let isDone = false;
    try {
      showNotification(await act());
      isDone = true;
    } catch (error) {
      showNotification(describeFailure(error, fault), "error");
      // It stands otherwise than it was seen here.
      if (readRefusal(error)) void load({ isQuiet: true });
    }
    changeCount.current++;
    running.current.change = false;
    setBusy(false);
    return isDone;
  };

  const showChanged = (changed: CateringEvent) =>
    setEvents((before) => before?.map((event) => (event.id === changed.id ? changed : event)));

  return {
    /** Missing until they are known. */
    events,
    isLoading,
    isBusy,
    load,

    /** `actionId` stays the same for as long as the form is open. */
    save: ({ id = "", revision = 0, ...quote }: CateringQuote, actionId: string) =>
      change(async () => {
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
        setEvents((before) => before && insertEvent(before, saved));
        if (!events) void load({ isQuiet: true });
        return "Cotización guardada sin reservar existencias de insumos.";
      }, "No fue posible guardar la cotización."),

    move: ({ id, revision }: CateringEvent, status: AskedCateringStatus) =>
      change(async () => {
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

export type CateringEvents = ReturnType<typeof useCateringEvents>;
