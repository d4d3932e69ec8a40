import { type PointerEvent, useEffect, useRef, useState, useSyncExternalStore } from "react";
import {
  dismissGuideJobProgress,
  type GuideJobProgress,
  getGuideJobProgress,
  subscribeGuideJobProgress,
} from "../../core/runtime/guideJobProgress";
import { QuorviLoadingSpinner } from "../controls/QuorviLoadingSpinner";
import { capturePointer } from "../gestures/pointerCapture";
import { OverlayPortal } from "./OverlayPortal";
import { ProgressBar } from "./ProgressBar";

/** Shows on every screen how far the guides are. Thrown away, it stays away until the next job; the job goes on. */
export function GuidesPdfProgressToast() {
  const job = useSyncExternalStore(subscribeGuideJobProgress, getGuideJobProgress);
  if (!job || job.dismissed) return null;
  return (
    <OverlayPortal>
      <ProgressToast key={job.jobId} job={job} />
    </OverlayPortal>
  );
}

function ProgressToast({ job: { jobId, percent, message } }: { job: GuideJobProgress }) {
  const { isThrown, throwProps } = useThrow();
  useEffect(() => {
    if (!isThrown) return;
    const timer = setTimeout(() => dismissGuideJobProgress(jobId), EXIT_MS);
    return () => clearTimeout(timer);
  }, [isThrown, jobId]);
  return (
    <div
      {...throwProps}
      role="status"
      aria-live="polite"
      aria-label="Generando PDF unificado de guías. Desliza en cualquier dirección para ocultar este aviso."
      className="quorvi-guides-toast z-[850] flex items-center gap-3 rounded-card border border-line bg-surface px-4 py-3 text-ink"
    >
      <QuorviLoadingSpinner size={28} trackClassName="text-good-ground" indicatorClassName="text-good" />
      <div className="min-w-0 flex-1">
        <div className="font-semibold">Generando PDF unificado de guías</div>
        <div className="truncate text-muted text-small">{message}</div>
        <ProgressBar label="Progreso" percent={percent} className="mt-2 h-1.5 rounded-full bg-good-ground text-good" />
      </div>
      <span className="font-semibold text-small tabular-nums">{percent}%</span>
    </div>
  );
}

const THROW_PX = 40;
const EXIT_MS = 220;
const EXIT_MARGIN_PX = 48;

interface Distance {
  x: number;
  y: number;
}

const NOWHERE: Distance = { x: 0, y: 0 };

/** Lets an element follow the finger, and fly away if it is let go far enough from its place. */
function useThrow() {
  const start = useRef<Distance>(undefined);
  const [distance, setDistance] = useState(NOWHERE);
  const [phase, setPhase] = useState<"resting" | "dragging" | "thrown">("resting");
  const isThrown = phase === "thrown";

  const move = (nextPhase: typeof phase, nextDistance: Distance) => {
    if (nextPhase !== "dragging") start.current = undefined;
    setPhase(nextPhase);
    setDistance(nextDistance);
  };
  const measure = ({ clientX, clientY, isPrimary }: PointerEvent): Distance | undefined =>
    isPrimary && start.current ? { x: clientX - start.current.x, y: clientY - start.current.y } : undefined;

  const throwProps = {
    onPointerDown(event: PointerEvent) {
      if (isThrown || !event.isPrimary || event.button !== 0) return;
      capturePointer(event.nativeEvent);
      start.current = { x: event.clientX, y: event.clientY };
    },
    onPointerMove(event: PointerEvent) {
      const moved = measure(event);
      if (moved) move("dragging", moved);
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      const moved = measure(event);
      if (!moved) return;
      const isFar = Math.hypot(moved.x, moved.y) >= THROW_PX;
      if (isFar) move("thrown", findExit(moved, event.currentTarget));
      else move("resting", NOWHERE);
    },
    onPointerCancel(event: PointerEvent) {
      if (measure(event)) move("resting", NOWHERE);
    },
    style: {
      translate: `${distance.x}px ${distance.y}px`,
      opacity: isThrown ? 0 : 1,
      transition: phase === "dragging" ? "none" : `translate ${EXIT_MS}ms ease-out, opacity ${EXIT_MS}ms ease-out`,
    },
  };
  return { isThrown, throwProps };
}

/** Past its own size, along the axis on which it moved more. */
function findExit({ x, y }: Distance, { offsetWidth, offsetHeight }: HTMLElement): Distance {
  const isSideways = Math.abs(x) >= Math.abs(y);
  const way = EXIT_MARGIN_PX + (isSideways ? offsetWidth || 400 : offsetHeight || 120);
  const scale = way / Math.abs(isSideways ? x : y);
  return { x: x * scale, y: y * scale };
}
