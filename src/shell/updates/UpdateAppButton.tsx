/*
 * Offers the update of the app as a button that shows its own progress. The code that does the
 * update is loaded apart from the button, in advance when the page is idle, and is called on a
 * click. Whether an update runs and how far it is come from shared state, so the button is
 * disabled wherever the update was started.
 */
import { RefreshCw } from "lucide-react";
import { useEffect } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { isUpdating, useAppUpdate } from "./appUpdateState";

/**
 * Preloading and clicking share this import. A module that has been loaded is not fetched again,
 * so a click after the preload gets it at once.
 */
const loadAction = () => import("./runAppUpdate");

/** "Actualizar app", in the side menu. */
export function UpdateAppButton({ compact }: { compact: boolean }) {
  const { translate } = useQuorviLanguage();
  const isBusy = useAppUpdate(isUpdating);
  // Null where no percentage is known; the bar is then left out and only the icon turns.
  const progress = useAppUpdate((update) => update.progress);
  // Loaded now: once the site has a newer build, it may no longer have this one's files.
  useEffect(() => {
    // Waits for a quiet page so that loading doesn't compete with the start. If the waiting itself
    // fails, nothing is preloaded and the click loads the code.
    void waitForIdlePage({ limitMs: 10_000, fallbackMs: 3_000 }).then(loadAction, () => {});
  }, []);
  // Also serves as the tooltip, and stays readable for screen readers when the compact form hides
  // it.
  const label = isBusy ? translate("Actualizando", "Updating") : translate("Actualizar app", "Update app");
  return (
    <button
      type="button"
      title={label}
      data-quorvi-app-update-control="true"
      // An update doesn't begin while somebody types, and must not end the typing either.
      data-quorvi-preserve-keyboard="true"
      onMouseDown={(event) => event.preventDefault()}
      onClick={async () => (await loadAction()).runAppUpdate()}
      disabled={isBusy}
      aria-busy={isBusy}
      className="relative flex min-h-10 min-w-0 grow items-center justify-center gap-1.5 overflow-hidden rounded-control border border-line px-1.5 text-small enabled:hover:border-ink disabled:text-muted pointer-coarse:min-h-11"
    >
      <RefreshCw
        size={17}
        strokeWidth={1.8}
        aria-hidden
        className={`shrink-0 ${isBusy ? "motion-safe:animate-spin" : ""}`}
      />
      <span className={compact ? "sr-only" : ""}>{label}</span>
      {isBusy && progress !== null && (
        <ProgressBar
          label={translate("Progreso de actualización", "Update progress")}
          percent={progress}
          className="absolute inset-x-0 bottom-0 h-0.5 bg-surface-2 text-ink"
        />
      )}
    </button>
  );
}
