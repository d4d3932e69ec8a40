import { QuorviModal } from "../../ui/modal/QuorviModal";
import { PortalFrame, type PortalFrameProps } from "./PortalFrame";

interface PortalWindowProps extends PortalFrameProps {
  backLayerId: string;
  backLayerLabel: string;
  /** Called on "back", which leaves the portal even if it has no button for that. */
  onBack: () => void;
}

/** Shows the portal over the whole screen. It adapts its height to the keyboard itself. */
export function PortalWindow({ backLayerId, backLayerLabel, onBack, ...frame }: PortalWindowProps) {
  return (
    <QuorviModal
      isOpen
      onClose={onBack}
      fullscreen
      hideHeader
      allowTouchScroll
      keyboardAware={false}
      bodyClassName="p-0"
      backLayerId={backLayerId}
      backLayerLabel={backLayerLabel}
      backLayerPriority={930}
    >
      <PortalFrame {...frame} />
    </QuorviModal>
  );
}
