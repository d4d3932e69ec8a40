/*
 * Draws the notice about a guide's progress or outcome in an overlay portal, with a progress bar,
 * an optional retry button and a close button. The tone picks icon and colours from LOOKS, and it
 * also decides whether the banner can be swiped away and whether it is an alert. The swipe
 * handlers keep the point where a press began in a ref and measure from it when the pointer is
 * released. The close button and a long enough swipe both end in onDismiss; the banner holds no
 * visibility state itself, so the parent has to stop drawing it.
 */
import { CircleAlert, CircleCheck, RefreshCw, TriangleAlert, Truck, X } from "lucide-react";
import { type PointerEvent, useRef } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { OverlayPortal } from "../../../ui/feedback/OverlayPortal";
import { ProgressBar } from "../../../ui/feedback/ProgressBar";
import { capturePointer } from "../../../ui/gestures/pointerCapture";
import type { GuideBannerContent, GuideBannerTone } from "./guideBannerContent";

/**
 * Checked with satisfies, so a tone added to GuideBannerTone without a look here fails to compile,
 * while the entries keep their exact types.
 */
const LOOKS = {
  progress: { Icon: Truck, colour: "text-ink", ground: "bg-surface-2" },
  attention: { Icon: TriangleAlert, colour: "text-warn", ground: "bg-warn-ground" },
  error: { Icon: CircleAlert, colour: "text-bad", ground: "bg-bad-ground" },
  success: { Icon: CircleCheck, colour: "text-good", ground: "bg-good-ground" },
} satisfies Record<GuideBannerTone, object>;

interface GuideGenerationBannerProps extends Omit<GuideBannerContent, "key" | "canRetry"> {
  /**
   * Without it no retry button is drawn.
   */
  onRetry?: () => unknown;
  onDismiss: () => void;
}

/** How a carrier's guide turned out, above whatever the page shows. */
export function GuideGenerationBanner(props: GuideGenerationBannerProps) {
  const { title, orderName, message, progress, tone, retryHint, onRetry, onDismiss } = props;
  const { Icon, colour, ground } = LOOKS[tone];
  // Called for each tone because hooks may not be conditional. The handlers are spread onto the
  // section for success alone, so a problem or running progress cannot be swiped away by accident.
  const swipe = useSwipeAway(onDismiss);
  return (
    <OverlayPortal>
      <section
        {...(tone === "success" && swipe)}
        role={tone === "error" || tone === "attention" ? "alert" : "status"}
        aria-live="polite"
        data-testid="shipping-guide-generation-banner"
        className="quorvi-guide-banner flex items-start gap-3 rounded-card border border-line bg-surface p-3 text-ink"
      >
        <Icon size={20} aria-hidden className={`mt-0.5 shrink-0 ${colour}`} />
        <div className="flex min-w-0 flex-1 flex-col gap-2">
          <div>
            <p className="font-semibold">{title}</p>
            {orderName && <p className="text-small wrap-anywhere">{orderName}</p>}
            <p className="text-muted text-small wrap-anywhere">{message}</p>
          </div>
          <ProgressBar
            label={title}
            percent={progress}
            className={`h-1.5 rounded-full ${ground} ${colour} ${tone === "progress" ? "motion-safe:animate-pulse" : ""}`}
          />
          {retryHint && <p className="text-small">{retryHint}</p>}
          {onRetry && (
            <QuorviSecondaryButton icon={RefreshCw} onClick={onRetry} className="self-start">
              Reintentar
            </QuorviSecondaryButton>
          )}
        </div>
        <button
          type="button"
          title="Ocultar aviso"
          aria-label="Ocultar aviso de generación de guía"
          onClick={onDismiss}
          className="-mt-1 -mr-1 grid size-9 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 pointer-coarse:-mt-2 pointer-coarse:-mr-2 pointer-coarse:size-11"
        >
          <X size={18} aria-hidden />
        </button>
      </section>
    </OverlayPortal>
  );
}

const SWIPE_PX = 48;

/** Lets people throw the banner away in any direction. It would go by itself anyway. */
function useSwipeAway(onDismiss: () => void) {
  const start = useRef<Pick<PointerEvent, "clientX" | "clientY">>(undefined);
  // Without touchAction "none" the browser may take a touch for scrolling and cancel the pointer,
  // which would forget the start before the finger is lifted.
  return {
    style: { touchAction: "none" },
    onPointerDown(event: PointerEvent) {
      // A press that begins on the close button stays a plain click and never counts as a swipe.
      if (event.button !== 0 || (event.target as Element).closest("button")) return;
      capturePointer(event.nativeEvent);
      start.current = { clientX: event.clientX, clientY: event.clientY };
    },
    onPointerUp({ clientX, clientY }: PointerEvent) {
      const from = start.current;
      // Forgotten before the check, so a release without its own press finds no older start to
      // measure from.
      start.current = undefined;
      if (!from) return;
      // The longer of the two axes counts, not the diagonal: 40 px right and 40 px down gives 40
      // and keeps the banner, 10 px right and 50 px up gives 50 and dismisses it.
      const distance = Math.max(Math.abs(clientX - from.clientX), Math.abs(clientY - from.clientY));
      if (distance >= SWIPE_PX) onDismiss();
    },
    onPointerCancel() {
      start.current = undefined;
    },
  };
}
