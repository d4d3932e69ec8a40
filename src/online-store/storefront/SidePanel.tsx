import { X } from "lucide-react";
import { type ComponentProps, type ReactNode, use } from "react";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { StoreLook } from "./storeLook";

interface SidePanelProps extends ComponentProps<"div"> {
  label: string;
  width: string;
  /** Stays at the top, beside the button that closes the panel. */
  head: ReactNode;
  closeLabel: string;
  onClose: () => void;
}

/** A panel beside the page on wide screens, which covers most of the page on a phone. */
export function SidePanel({ label, width, head, closeLabel, onClose, children, ...panel }: SidePanelProps) {
  const { fontFamily } = use(StoreLook).rootStyle;
  return (
    <QuorviModal
      isOpen
      fullscreen
      hideHeader
      disableNativeVisualState
      onClose={onClose}
      backLayerLabel={label}
      panelStyle={{ width, marginLeft: "auto", fontFamily }}
      bodyClassName="p-0!"
    >
      <div {...panel} className="flex min-h-full flex-col">
        <div className="sticky top-0 z-1 flex items-center gap-2 border-line border-b bg-surface py-2 pr-2 pl-4">
          <div className="min-w-0 flex-1">{head}</div>
          <button
            type="button"
            aria-label={closeLabel}
            onClick={onClose}
            className="grid size-11 shrink-0 place-items-center rounded-full hover:bg-surface-2"
          >
            <X size={20} aria-hidden />
          </button>
        </div>
        {children}
      </div>
    </QuorviModal>
  );
}
