import { QuorviModal } from "../../ui/modal/QuorviModal";
import { PortalFrame, type PortalFrameProps } from "./PortalFrame";

interface PortalWindowProps extends PortalFrameProps {
  backLayerId: string;
  backLayerLabel: string;
  /** "Back" leaves the portal, also where it has no button for that. */
  onBack: () => void;
}

/** The portal over the whole screen, which resizes itself for the keyboard. */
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
