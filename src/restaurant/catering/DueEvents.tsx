/*
 * Lists events that still need an order and opens a confirmation for the one whose button is
 * pressed. The caller decides which events are due; nothing is filtered here.
 */
import { useState } from "react";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ActivationDialog } from "./ActivationDialog";
import type { DueCateringEvent } from "./cateringEvent";

interface DueEventsProps {
  events?: readonly DueCateringEvent[];
  /**
   * Resolving to true closes the dialog, and false leaves it open for another try. Without this
   * callback the buttons are disabled and no dialog is drawn.
   */
  onActivate?: (event: DueCateringEvent) => Promise<boolean>;
}

/** Tells the till which events nobody has sent to the kitchen, although their day has come. */
export function DueEvents({ events = [], onActivate }: DueEventsProps) {
  // Holds the whole event, not its id. The dialog stands outside the list's condition, so it keeps
  // its name and target even if a refresh takes the event out of `events` meanwhile.
  const [sent, setSent] = useState<DueCateringEvent>();
  return (
    <>
      {events.length > 0 && (
        <section aria-labelledby="due-events" className="rounded-card bg-warn-ground p-4 text-warn">
          <h2 id="due-events" className="font-semibold text-title">
            Eventos sin pedido en cocina
          </h2>
          <ul className="mt-2 flex flex-col gap-2">
            {events.map((event) => (
              <li key={event.id} className="flex flex-wrap items-center gap-x-4 gap-y-2">
                <p className="min-w-0 grow">
                  <strong>{event.eventName}</strong> · {formatDateAndTime(event.serviceAt, "Fecha pendiente")}
                </p>
                <QuorviSecondaryButton
                  aria-label={`Crear pedido para ${event.eventName}`}
                  disabled={!onActivate}
                  onClick={() => setSent(event)}
                >
                  Crear pedido
                </QuorviSecondaryButton>
              </li>
            ))}
          </ul>
        </section>
      )}
      {sent && onActivate && (
        <ActivationDialog
          eventName={sent.eventName}
          activate={() => onActivate(sent)}
          onClose={() => setSent(undefined)}
        />
      )}
    </>
  );
}
