import { type ComponentType, useEffect, useState } from "react";
import { useOverlayEntry } from "../../ui/backLayer/useOverlayEntry";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import type { MissingWindowProps } from "../../ui/modal/lazyWindow";

type CodeState = "loading" | "ready" | "failed";

interface LateWindowOptions {
  /** False for a window that the page's address doesn't open: "back" then closes it by an entry of its own. */
  hasAddress?: boolean;
}

/**
 * Makes a window of a buyers' page whose code is loaded when it opens. The placeholder shown until then belongs to the
 * page's first code, so it uses none of the window components of the signed-in application.
 */
export function lateWindow<Props extends { onClose: () => void }>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  { hasAddress = true }: LateWindowOptions = {},
) {
  let Loaded: ComponentType<Props> | undefined;
  const loadAhead = async () => {
    Loaded ??= (await load()).default;
  };
  // biome-ignore lint/correctness/noComponentHookFactories: once for each window, as with React's lazy()
  function LateWindow(props: Props) {
    const [failures, setFailures] = useState(0);
    const [state, setState] = useState<CodeState>(Loaded ? "ready" : "loading");
    useEffect(() => {
      if (state !== "loading") return;
      let isWanted = true;
      const finish = (next: CodeState) => isWanted && setState(next);
      loadAhead().then(
        () => finish("ready"),
        () => finish("failed"),
      );
      return () => {
        isWanted = false;
      };
    }, [state]);
    const retry = () => {
      // When the site can be reached but this file can't, a newer build has replaced it, and only a reload helps.
      if (failures > 0 && navigator.onLine) return location.reload();
      setFailures(failures + 1);
      setState("loading");
    };
    if (Loaded && state === "ready") return <Loaded {...props} />;
    const isLoading = state === "loading";
    return <MissingWindow isLoading={isLoading} hasAddress={hasAddress} onRetry={retry} onClose={props.onClose} />;
  }
  return Object.assign(LateWindow, { loadAhead });
}

function MissingWindow({ isLoading, hasAddress, onRetry, onClose }: MissingWindowProps & LateWindowOptions) {
  useOverlayEntry("quorviMissingWindow", !hasAddress, onClose);
  return (
    <div className="fixed inset-0 z-300 grid place-items-center bg-shade p-4">
      {isLoading ? (
        <span role="status">
          <QuorviLoadingSpinner trackClassName="text-[#ffffff]/30" indicatorClassName="text-[#ffffff]" />
        </span>
      ) : (
        <div role="alert" className="flex w-full max-w-sm flex-col gap-4 rounded-sheet bg-surface p-4">
          <p>No se pudo abrir. Revisa tu conexión e inténtalo de nuevo.</p>
          <div className="grid grid-cols-2 gap-2">
            <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
            <QuorviPrimaryButton onClick={onRetry}>Reintentar</QuorviPrimaryButton>
          </div>
        </div>
      )}
    </div>
  );
}
