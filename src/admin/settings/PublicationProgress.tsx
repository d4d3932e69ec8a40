import { clampPercent } from "../../core/rules/wholeNumbers";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { BlockingOverlay } from "../../ui/feedback/BlockingOverlay";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { changePublication, useShownPublication } from "./shownPublication";

/** Shows the progress of publishing the catalog after settings were saved. The person can go on working meanwhile. */
export function PublicationProgress() {
  const { publication } = useShownPublication();
  if (!publication) return null;
  const { label, progress, isInBackground } = publication;
  const percent = clampPercent(progress?.percent);
  const bar = (
    <ProgressBar label={`Progreso ${percent}%`} percent={percent} className="h-1.5 rounded-full bg-surface-2" />
  );
  if (isInBackground) {
    // On phones the notice leaves the back button free.
    return (
      <OverlayPortal>
        <div
          role="status"
          className="pointer-events-none fixed top-[calc(var(--quorvi-safe-top)+0.25rem)] right-3 left-14 z-(--quorvi-layer-banner) flex items-center gap-3 rounded-card border border-line bg-surface px-4 py-2 text-ink sm:inset-x-0 sm:mx-auto sm:w-80"
        >
          <QuorviLoadingSpinner size={24} />
          <div className="min-w-0 flex-1">
            <p className="mb-1.5 truncate text-small">{label}</p>
            {bar}
          </div>
          <span className="text-small tabular-nums">{percent}%</span>
        </div>
      </OverlayPortal>
    );
  }
  return (
    <BlockingOverlay label={label}>
      <div className="flex w-80 max-w-[calc(100vw-2rem)] flex-col items-center gap-3 rounded-sheet border border-line bg-surface p-6 text-center text-ink">
        <QuorviLoadingSpinner size={48} />
        <p className="font-semibold">{label}</p>
        {progress && (
          <div className="w-full">
            {bar}
            <p className="mt-1 text-small tabular-nums">{percent}%</p>
          </div>
        )}
        <p className="text-muted text-small">Puedes continuar usando Quorvi mientras termina.</p>
        {progress && (
          <QuorviSecondaryButton onClick={() => changePublication({ isInBackground: true })} className="w-full px-2!">
            Continuar en segundo plano
          </QuorviSecondaryButton>
        )}
      </div>
    </BlockingOverlay>
  );
}
