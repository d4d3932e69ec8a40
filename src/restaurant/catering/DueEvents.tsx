import { formatDateAndTime } from "../../core/rules/dateTexts";
import type { DueCateringEvent } from "./cateringEvent";

/** Tells the till which events nobody has sent to the kitchen, although their day has come. */
export function DueEvents({ events = [] }: { events?: readonly DueCateringEvent[] }) {
  if (events.length === 0) return null;
  return (
    <section aria-labelledby="due-events" className="rounded-card bg-warn-ground p-4 text-warn">
      <h2 id="due-events" className="font-semibold">
        Eventos sin pedido en cocina
      </h2>
      <ul>
        {events.map(({ id, eventName, serviceAt }) => (
          <li key={id}>
            <strong>{eventName}</strong> · {formatDateAndTime(serviceAt, "Fecha pendiente")}
          </li>
        ))}
      </ul>
      <p className="mt-1 text-small">
        Crea su pedido en Configurar restaurante → Más herramientas → Eventos y catering.
      </p>
    </section>
  );
}
