import { X } from "lucide-react";
import { type CSSProperties, type ReactNode, useId, useInsertionEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { useBackLayer } from "../backLayer/useBackLayer";
import { activateVisualState } from "./modalEnvironment";
import { useShellTheme } from "./shellTheme";
import { useHeldPage } from "./useHeldPage";
import { useKeysInside } from "./useKeysInside";
import { useModalKeyboard } from "./useModalKeyboard";
import { useOverlayEvents } from "./useOverlayEvents";
import { useSwipeToClose } from "./useSwipeToClose";

export interface QuorviModalProps {
  isOpen: boolean;
  /** Closes the modal. Without it the person can't: there is no button and no swipe, and "back" does nothing. */
  onClose?: () => void;
  title?: ReactNode;
  children?: ReactNode;
  /** Class that limits the panel's width. */
  maxWidth?: string;
  /** Class with the stacking level; above a modal with a level of its own, pass a higher one. */
  zIndex?: string;
  /** On a phone, the panel takes the whole visible height. */
  mobileFull?: boolean;
  fullscreen?: boolean;
  overlayClassName?: string;
  panelStyle?: CSSProperties;
  bodyClassName?: string;
  headerClassName?: string;
  titleClassName?: string;
  hideCloseButton?: boolean;
  hideHeader?: boolean;
  allowTouchScroll?: boolean;
  backLayerId?: string;
  backLayerLabel?: string;
  backLayerPriority?: number;
  /** A press on "back" then means the page beneath, as it should where the modal is all that there is to see. */
  disableBackLayer?: boolean;
  /** For a buyers' page: its address opens the modal, and "back" closes it by changing that address. */
  hasAddress?: boolean;
  keyboardAware?: boolean;
  /** Leaves the page's marks and the phone's own bars as they are. */
  disableNativeVisualState?: boolean;
  closeOnBackdrop?: boolean;
  entryAnimation?: "default" | "center-expand";
}

/** The one dialog of the application: a sheet on a phone, a panel in the middle elsewhere. */
export function QuorviModal(props: QuorviModalProps) {
  return props.isOpen ? createPortal(<OpenModal {...props} />, document.body) : null;
}

function OpenModal({
  onClose,
  title,
  children,
  maxWidth = "sm:max-w-lg",
  zIndex = "z-300",
  mobileFull = false,
  fullscreen = false,
  overlayClassName = "",
  panelStyle,
  bodyClassName = "",
  headerClassName = "",
  titleClassName = "text-title",
  hideCloseButton = false,
  hideHeader = false,
  allowTouchScroll = false,
  backLayerId = "",
  backLayerLabel = "",
  backLayerPriority = 1_000,
  disableBackLayer = false,
  hasAddress = false,
  keyboardAware = true,
  disableNativeVisualState = false,
  closeOnBackdrop = true,
  entryAnimation = "default",
}: QuorviModalProps) {
  const panelRef = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const theme = useShellTheme();
  const keyboard = useModalKeyboard(panelRef, { isEnabled: keyboardAware, isFullscreen: fullscreen });
  const overlayEvents = useOverlayEvents(closeOnBackdrop ? onClose : undefined);
  const layerLabel = backLayerLabel || (typeof title === "string" && title) || "Modal";
  useBackLayer({
    id: backLayerId,
    label: layerLabel,
    priority: backLayerPriority,
    isOpen: true,
    close: () => onClose?.(),
    enabled: !disableBackLayer,
    hasAddress,
  });
  useHeldPage();
  // Styles of the whole page: they stand before anything in the modal measures itself.
  useInsertionEffect(
    () => (disableNativeVisualState ? undefined : activateVisualState({ fullscreen })),
    [disableNativeVisualState, fullscreen],
  );
  useKeysInside(panelRef, onClose);
  useSwipeToClose(panelRef, onClose);

  const { isCompact, hasOverflow, overlayStyle } = keyboard;
  const overlayClasses = [
    "quorvi-modal-overlay",
    // Nobody sees the blur behind a panel that covers the page, and each step of a drag would draw it anew.
    !fullscreen && "backdrop-blur-[2px]",
    theme.isDark && "quorvi-dark",
    isCompact && "quorvi-modal-keyboard-active",
    mobileFull && "quorvi-modal-overlay-mobile-full",
    fullscreen && "quorvi-modal-overlay-fullscreen",
    zIndex,
    overlayClassName,
  ];
  const panelClasses = [
    "quorvi-modal-panel quorvi-swipe-panel",
    !mobileFull && !fullscreen && "quorvi-modal-content-sized",
    mobileFull && "quorvi-modal-mobile-full",
    fullscreen && "quorvi-modal-fullscreen",
    isCompact && "quorvi-modal-keyboard-active",
    hasOverflow && "quorvi-modal-keyboard-overflow",
    hideHeader && "quorvi-modal-no-header",
    entryAnimation === "center-expand" && "quorvi-modal-center-expand",
    !fullscreen && maxWidth,
  ];

  return (
    <div
      className={joinClasses(overlayClasses)}
      style={{ ...theme.style, ...overlayStyle }}
      data-quorvi-modal-backdrop="true"
      data-quorvi-filter-swipe-ignore="true"
      data-quorvi-modal-touch-scroll={allowTouchScroll}
      {...overlayEvents}
    >
      <div
        ref={panelRef}
        role="dialog"
        aria-modal="true"
        aria-labelledby={title && !hideHeader ? titleId : undefined}
        aria-label={title && !hideHeader ? undefined : layerLabel}
        tabIndex={-1}
        className={joinClasses(panelClasses)}
        style={describeRest(panelStyle)}
        data-quorvi-modal-keyboard-active={isCompact}
        data-quorvi-modal-keyboard-overflow={hasOverflow}
        data-quorvi-modal-swipe-state="idle"
      >
        {onClose && !fullscreen && <span className="quorvi-modal-grabber" aria-hidden />}
        {!hideHeader && (
          <div className={`quorvi-modal-header ${headerClassName}`} data-quorvi-modal-header="true">
            {title && (
              <h2 id={titleId} className={`min-w-0 flex-1 font-semibold leading-tight ${titleClassName}`}>
                {title}
              </h2>
            )}
            {onClose && !hideCloseButton && (
              <button
                type="button"
                aria-label="Cerrar"
                onClick={onClose}
                className="ml-auto grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
              >
                <X size={20} aria-hidden />
              </button>
            )}
          </div>
        )}
        <div
          className={`quorvi-modal-body quorvi-scroll-surface ${bodyClassName}`}
          data-quorvi-modal-body="true"
          data-quorvi-modal-scroll-area="true"
        >
          {children}
        </div>
      </div>
    </div>
  );
}

function joinClasses(classes: (string | false)[]): string {
  return classes.filter(Boolean).join(" ");
}

/** The caller's style at rest. A swipe sets the same properties, and takes precedence. */
function describeRest({ opacity, transition, willChange, ...style }: CSSProperties = {}): CSSProperties {
  const atRest = { "--rest-opacity": opacity, "--rest-transition": transition, "--rest-will-change": willChange };
  return { ...style, ...atRest } as CSSProperties;
}
