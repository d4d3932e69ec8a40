import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { useChat } from "./chatState";

/** Shows a message at the top of the screen for a moment. What is below it can still be pressed. */
export function ChatToast() {
  const toast = useChat((state) => state.toast);
  return (
    <OverlayPortal>
      <div aria-live="polite">
        {toast && (
          <div className="quorvi-top-banner pointer-events-none max-w-[calc(100vw-1.5rem)] rounded-card border border-line bg-surface px-4 py-3 text-ink dark:bg-surface-2">
            {toast}
          </div>
        )}
      </div>
    </OverlayPortal>
  );
}
