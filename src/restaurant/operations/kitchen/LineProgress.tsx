import type { KitchenLine } from "../../kitchen/kitchenLines";
import { getKitchenLineElapsedMinutes, isKitchenLineOverdue } from "../../kitchen/lineTiming";
import { useBoardTime } from "../boardView";

/** For whoever waits for a dish outside the kitchen: for which seat it is, how long it takes, and what was asked for with it. */
export function LineProgress({ line }: { line: KitchenLine }) {
  const now = useBoardTime();
  const { status, seatLabel, prepMinutes, note } = line.kitchen;
  const isUnderWay = status === "queued" || status === "preparing";
  const minutes = isUnderWay && `${getKitchenLineElapsedMinutes(line, now)} / ${prepMinutes} min`;
  const isLate = isKitchenLineOverdue(line, now);
  return (
    <>
      <p className="text-muted tabular-nums empty:hidden">
        {[seatLabel && `Asiento ${seatLabel}`, minutes].filter(Boolean).join(" · ")}
        {isLate && <strong className="text-bad"> · Fuera de tiempo</strong>}
      </p>
      {note && <p className="font-medium">Nota: {note}</p>}
    </>
  );
}
