import { CircleAlert, CircleCheck, TriangleAlert } from "lucide-react";
import { type TouchEvent, useEffect, useRef, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { type Notification, UNTIL_READ } from "./notification";
import { OverlayPortal } from "./OverlayPortal";

const SWIPE_PX = 35;
/** Beside two buttons, a phone would show a longer text word by word. They stand below it. */
const LETTERS_BESIDE_BUTTONS = 30;

export function getNoticeLook(type: Notification["type"]) {
  if (type === "error") return { Icon: CircleAlert, tone: "text-bad" };
  if (type === "warning") return { Icon: TriangleAlert, tone: "text-warn" };
  return { Icon: CircleCheck, tone: "text-good" };
}

interface TopBannerProps {
  notification: Notification | null;
  onClose: () => void;
}

/**
 * Tells something at the top of the screen. Keep it in the page while there is nothing to tell: a screen reader says what
 * changes in a region that it knows.
 */
export function TopBanner({ notification, onClose }: TopBannerProps) {
  const banner = notification && <Banner notification={notification} onClose={onClose} />;
  const isFault = notification?.type === "error";
  return (
    <OverlayPortal>
      <div aria-live="polite">{!isFault && banner}</div>
      {isFault && banner}
    </OverlayPortal>
  );
}

/** A tap or a swipe takes it away, and its owner does after a while. */
function Banner({ notification, onClose }: TopBannerProps & { notification: Notification }) {
  const { msg, type, action } = notification;
  const { translate } = useQuorviLanguage();
  const touchStart = useRef<{ clientX: number; clientY: number }>(undefined);
  const [runningNotification, setRunningNotification] = useState<Notification>();
  const shown = useRef<Notification>(undefined);
  useEffect(() => {
    shown.current = notification;
    return () => {
      shown.current = undefined;
    };
  }, [notification]);
  const { Icon, tone } = getNoticeLook(type);
  const isLong = action !== undefined && msg.length > LETTERS_BESIDE_BUTTONS;

  const rememberTouch = ({ touches }: TouchEvent) => {
    touchStart.current = touches[0];
  };
  const closeAfterSwipe = ({ changedTouches }: TouchEvent) => {
    const [start, end] = [touchStart.current, changedTouches[0]];
    if (!start || !end) return;
    const [x, y] = [end.clientX - start.clientX, end.clientY - start.clientY];
    if (Math.abs(x) > SWIPE_PX || Math.abs(y) > SWIPE_PX) onClose();
  };
  const runAction = async () => {
    setRunningNotification(notification);
    try {
      const isDone = (await action?.onClick()) !== false;
      // The action may have told something new, which has to be read.
      if (isDone && shown.current === notification) onClose();
    } finally {
      setRunningNotification((current) => (current === notification ? undefined : current));
    }
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the tap is a short cut, the banner goes by itself
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      role={type === "error" ? "alert" : undefined}
      data-quorvi-notice={type ?? "success"}
      title={action ? undefined : translate("Toca o desliza para cerrar", "Tap or swipe to dismiss")}
      onClick={action ? undefined : onClose}
      onTouchStart={rememberTouch}
      onTouchEnd={closeAfterSwipe}
      className={`quorvi-top-banner flex max-w-[calc(100vw-1.5rem)] cursor-pointer items-center gap-x-3 gap-y-2 rounded-card border border-line bg-surface px-4 py-3 text-ink sm:max-w-90 dark:bg-surface-2 ${isLong ? "flex-wrap" : ""}`}
    >
      <div className="flex min-w-0 items-center gap-3">
        <Icon size={20} aria-hidden className={`shrink-0 ${tone}`} />
        <span className="min-w-0">{msg}</span>
      </div>
      {action && (
        <div className="ml-auto flex shrink-0 items-center gap-3">
          <button
            type="button"
            onClick={runAction}
            disabled={runningNotification === notification}
            className="min-h-11 whitespace-pre-line rounded-control border border-line px-3 font-semibold disabled:text-muted"
          >
            {action.label}
          </button>
          {action.onClick !== UNTIL_READ.onClick && (
            <button type="button" onClick={onClose} className="-mr-2 min-h-11 shrink-0 px-2 text-muted text-small">
              {translate("Cerrar", "Close")}
            </button>
          )}
        </div>
      )}
    </div>
  );
}
