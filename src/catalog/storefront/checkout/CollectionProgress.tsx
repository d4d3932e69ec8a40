/*
 * Shows a list of steps that moves forward by the clock while a price with collection is awaited.
 * Timers started on mounting raise one index, and the spinner's counter, the bold line and the
 * check marks all follow from it. Nothing here knows the real state of the request: the view goes
 * away when the checkout's state selects another one.
 */
import { Check } from "lucide-react";
import { useEffect, useState } from "react";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import type { CheckoutViewProps } from "./checkoutState";
import { describeCashOnDelivery } from "./checkoutTexts";

/** The times at which the later steps are shown. They are estimates, because carriers don't report their progress. */
const STEPS_AT_MS = [900, 2_300, 4_200];

/** Shown while the carrier calculates its price for collecting the money. */
export function CollectionProgress({ page }: Pick<CheckoutViewProps, "page">) {
  const [current, setCurrent] = useState(0);
  useEffect(() => {
    // The first step is current from the start, so the first timer leads to index 1. The counter
    // reads 2/4 after 900 ms, 3/4 after 2,300 ms and 4/4 after 4,200 ms, where it stays however
    // long the carrier takes.
    const timers = STEPS_AT_MS.map((delayMs, index) => setTimeout(() => setCurrent(index + 1), delayMs));
    // The price may come before the last timer fires, and a timer left running would still set the
    // state of a removed view.
    return () => timers.forEach(clearTimeout);
  }, []);
  const { calculating, activating } = describeCashOnDelivery(page);
  // There is one step more than there are times in STEPS_AT_MS, and a step added here is reached
  // only if it gets a time there. The texts also serve as keys, so no two may be equal.
  const steps = [
    activating,
    "Aplicando Vovide Zave antidevolucion",
    "Sumando el envio al valor a recaudar",
    "Confirmando la tarifa final",
  ];
  return (
    <div role="status" className="flex flex-col items-center gap-4 py-6">
      <span className="relative grid place-items-center">
        <QuorviLoadingSpinner size={72} />
        <span className="absolute font-semibold text-small tabular-nums">
          {current + 1}/{steps.length}
        </span>
      </span>
      <h3 className="font-semibold text-title">{calculating}</h3>
      <ol className="flex w-full max-w-sm flex-col gap-2">
        {steps.map((step, index) => (
          <li
            key={step}
            aria-current={index === current ? "step" : undefined}
            className={`flex min-h-9 items-center gap-3 ${index === current ? "font-semibold" : "text-muted"} ${index > current ? "opacity-60" : ""}`}
          >
            <span className="grid size-5 shrink-0 place-items-center">
              {index < current ? (
                <Check size={18} aria-label="Listo" className="text-good" />
              ) : (
                <span aria-hidden className="size-2 rounded-full bg-current" />
              )}
            </span>
            {step}
          </li>
        ))}
      </ol>
    </div>
  );
}
