import { Component, type ComponentType, type ReactNode, useReducer, useTransition } from "react";
import { BUILD_ID } from "../../core/settings/buildInfo";
import { reportClientError } from "../../core/startup/clientErrors";
import { isDynamicModuleLoadError, recoverFromDynamicModuleError } from "../../core/startup/moduleLoadRecovery";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { lazyAhead } from "./lazyAhead";
import { ModalActions } from "./ModalActions";
import { QuorviModal } from "./QuorviModal";

type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;
interface Lazy<Props> {
  (props: Props & { onClose: () => void }): ReactNode;
  /** Loads the code before somebody opens the window, so that it is shown at once. */
  loadAhead(): Promise<void>;
}

/**
 * A window whose code is loaded when it opens; it stands inside a `Suspense`. Where its code can't be had, most often without a
 * network, the page beneath stays as it is, and the person can try again or go on without.
 */
export const lazyWindow = <Props extends object>(load: Load<Props>): Lazy<Props> => prepareLazy(load, false);

/**
 * Loads a page's code when it opens. Nobody is in the middle of something there, so if the file is gone, the page may
 * be reloaded with the new build.
 */
export const lazyPage = <Props extends object>(load: Load<Props>): Lazy<Props> => prepareLazy(load, true);

function prepareLazy<Props extends object>(load: Load<Props>, isPage: boolean): Lazy<Props> {
  // React asks once for its code, also where that failed.
  const prepare = () => lazyAhead(load);
  let Window = prepare();
  // biome-ignore lint/correctness/noComponentHookFactories: once for each window of the application, as with React's lazy()
  function LazyWindow(props: Props & { onClose: () => void }) {
    const [retries, countRetry] = useReducer((count: number) => count + 1, 0);
    const [isLoading, startLoading] = useTransition();
    const close = () => {
      Window = prepare();
      props.onClose();
    };
    const retry = () => {
      Window = prepare();
      startLoading(countRetry);
    };
    return (
      <MissingCodeBoundary
        key={retries}
        mayReload={isPage || retries > 0}
        fallback={<MissingWindow isLoading={isLoading} onRetry={retry} onClose={close} />}
      >
        <Window {...props} />
      </MissingCodeBoundary>
    );
  }
  return Object.assign(LazyWindow, { loadAhead: () => Window.loadAhead() });
}

export interface MissingWindowProps {
  isLoading: boolean;
  onRetry: () => void;
  onClose: () => void;
}

function MissingWindow({ isLoading, onRetry, onClose }: MissingWindowProps) {
  return (
    <QuorviModal isOpen onClose={onClose} title="No se pudo abrir" zIndex="z-[700]" maxWidth="sm:max-w-md">
      <p className="text-muted">
        Esta parte de Quorvi todavía no está en el dispositivo. Revisa la conexión e inténtalo de nuevo.
      </p>
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onRetry} loading={isLoading}>
          Reintentar
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface MissingCodeBoundaryProps {
  /** True if nobody is in the middle of something, and the page may be reloaded. */
  mayReload: boolean;
  fallback: ReactNode;
  children: ReactNode;
}

/** Catches only missing code. Other errors go to the boundary around the whole application. */
class MissingCodeBoundary extends Component<MissingCodeBoundaryProps, { error: unknown }> {
  override state = { error: undefined };

  static getDerivedStateFromError(error: unknown) {
    return { error };
  }

  override componentDidCatch(error: unknown): void {
    if (!isDynamicModuleLoadError(error)) return;
    reportClientError(error, { source: "window-load", module: "render", severity: "warn" });
    // If the site answers and only this file is gone, a new build has replaced it.
    if (this.props.mayReload) void recoverFromDynamicModuleError(error, { buildId: BUILD_ID });
  }

  override render(): ReactNode {
    const { error } = this.state;
    if (!error) return this.props.children;
    if (!isDynamicModuleLoadError(error)) throw error;
    return this.props.fallback;
  }
}
