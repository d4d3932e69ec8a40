import type { ReactNode } from "react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../../ui/controls/statusTones";
import { type KitchenLine, kitchenLineStatusLabels } from "../../kitchen/kitchenLines";
import { getKitchenLineElapsedMinutes, getKitchenLineTiming, type KitchenLineTiming } from "../../kitchen/lineTiming";
import { type CardPartProps, useBoardTime } from "../boardView";
import { LineActions } from "./LineActions";

interface KitchenLineContentProps extends CardPartProps {
  line: KitchenLine;
  /** What the line shows everywhere: its dish, and what to mind about it. */
  children: ReactNode;
}

const frames: Record<KitchenLineTiming, string> = {
  late: "border-bad bg-bad-ground",
  warning: "border-warn",
  blocked: "border-warn bg-warn-ground",
  held: "border-info bg-info-ground",
  ready: "border-good",
  on_time: "border-line",
};

const badgeTones: Record<KitchenLineTiming, StatusTone> = {
  late: "danger",
  warning: "neutral",
  blocked: "warning",
  held: "neutral",
  ready: "success",
  on_time: "neutral",
};

/**
 * A card's line where the kitchen is followed line by line: its frame tells how late it is, its buttons what to do next. It
 * keeps its height in all states, so that nobody who presses one line after the other meets a neighbour.
 */
export function KitchenLineContent({ line, children, ...card }: KitchenLineContentProps) {
  const now = useBoardTime();
  const { status, stationLabel, seatLabel, startedByProfileName, prepMinutes, note, missingReason } = line.kitchen;
  const timing = getKitchenLineTiming(line, now);
  const places = [stationLabel, seatLabel && `Asiento ${seatLabel}`, status === "preparing" && startedByProfileName];
  return (
    <div
      data-quorvi-kitchen-line={status}
      className={`flex min-w-0 flex-col gap-1 rounded-control border-2 p-2 ${frames[timing]}`}
    >
      {timing === "late" && (
        <p className="-mx-2 -mt-2 mb-1 bg-bad px-2 py-0.5 font-bold text-app text-input">Fuera de tiempo</p>
      )}
      {children}
      {note && <p className="font-medium text-input">Nota: {note}</p>}
      {missingReason && <p className="font-medium text-input text-warn">Faltante: {missingReason}</p>}
      <div className="flex items-center gap-2">
        <QuorviStatusBadge tone={badgeTones[timing]} label={kitchenLineStatusLabels[status]} className="shrink-0" />
        <p className="truncate">{places.filter(Boolean).join(" · ")}</p>
      </div>
      <LineActions line={line} {...card}>
        <p className="grow-999 whitespace-nowrap font-semibold text-title tabular-nums">
          {getKitchenLineElapsedMinutes(line, now)} / {prepMinutes} <span className="font-normal text-small">min</span>
        </p>
      </LineActions>
    </div>
  );
}
