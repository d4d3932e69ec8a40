import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useState,
} from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { unlockAudioContext } from "../../core/runtime/sounds";
import { RELEASE_RESOURCES_EVENT } from "../../core/runtime/transientResources";
import { QuorviPrimaryButton } from "../controls/QuorviButtons";
import { QuorviModal } from "../modal/QuorviModal";
import { CameraPermissionCard } from "./CameraPermissionCard";
import { CameraView } from "./CameraView";
import type { CodeSuggestion } from "./CodeSuggestions";
import { ManualCodeEntry } from "./ManualCodeEntry";
import type { ScanMode } from "./scanModes";

export interface BarcodeScannerModalProps {
  /** Gets each code, without blanks around it and never empty. The scanner stays until its owner closes it. */
  onScan: (code: string) => void;
  onClose: () => void;
  scanMode?: ScanMode;
  /** On a phone, reads only while the person holds a button or the screen. */
  holdToScan?: boolean;
  /** Goes on reading after a code; otherwise the camera stops. */
  keepOpen?: boolean;
  /** Lets go what the camera reads, for as long as another dialog has the word. */
  paused?: boolean;
  title?: string;
  hint?: string;
  manualPlaceholder?: string;
  manualButtonLabel?: string;
  getManualSuggestions?: (text: string) => CodeSuggestion[];
}

const PERMISSION_KEY = "velm-camera-permission-ok";

/** Reads bar codes and QR codes with the camera, or takes them typed. Open for as long as it is drawn. */
export function BarcodeScannerModal({
  onScan,
  onClose,
  scanMode = "both",
  holdToScan = false,
  keepOpen = false,
  paused = false,
  title,
  hint,
  manualPlaceholder,
  manualButtonLabel,
  getManualSuggestions,
}: BarcodeScannerModalProps) {
  const [isAllowed, setIsAllowed] = useState(() => readStored(PERMISSION_KEY) === "1");
  const [isDesktop] = useState(() => matchMedia("(hover: hover) and (pointer: fine)").matches);
  const [isHeld, setIsHeld] = useState(false);
  const needsHold = holdToScan && !isDesktop;
  useCloseWhenUnseen(isAllowed, onClose);

  const allow = () => {
    writeStored(PERMISSION_KEY, "1");
    setIsAllowed(true);
  };
  const hold = () => {
    unlockAudioContext();
    setIsHeld(true);
  };
  const release = () => setIsHeld(false);
  const handleRead = (code: string) => {
    release();
    onScan(code);
  };
  const holdAnywhere = {
    onPointerDown: (event: PointerEvent) => !isInTextField(event) && hold(),
    onPointerUp: release,
    onPointerCancel: release,
    // A long press asks for a menu, which would end it.
    onContextMenu: (event: MouseEvent) => !isInTextField(event) && event.preventDefault(),
  };

  return (
    <QuorviModal
      isOpen
      fullscreen
      onClose={onClose}
      zIndex="z-760"
      overlayClassName="quorvi-dark"
      headerClassName="min-h-0 border-0 p-1"
      bodyClassName="pt-0"
      backLayerId="scanner"
      backLayerLabel={title || "Scanner"}
      backLayerPriority={1_200}
    >
      <div
        data-quorvi-modal-swipe-ignore="true"
        className="flex min-h-full flex-col items-center gap-4 *:w-full *:max-w-xl"
        {...(isAllowed && needsHold ? holdAnywhere : undefined)}
      >
        {isAllowed ? (
          <>
            <CameraView
              scanMode={scanMode}
              isDesktop={isDesktop}
              keepOpen={keepOpen}
              isReading={!paused && (isHeld || !needsHold)}
              title={title}
              hint={hint}
              onCode={handleRead}
              className={needsHold ? "touch-none" : ""}
            >
              {needsHold ? (
                <HoldButton isHeld={isHeld} onHold={hold} onRelease={release} />
              ) : (
                <p className="text-center text-muted text-small">
                  {scanMode === "qr"
                    ? "Escaneo continuo activo. Acerca el QR al recuadro."
                    : "Acerca el codigo de barras o QR a la camara."}
                </p>
              )}
            </CameraView>
            <ManualCodeEntry
              placeholder={manualPlaceholder}
              buttonLabel={manualButtonLabel}
              getSuggestions={getManualSuggestions}
              onCode={onScan}
            />
          </>
        ) : (
          <CameraPermissionCard onAllowed={allow} />
        )}
      </div>
    </QuorviModal>
  );
}

function isInTextField({ target }: SyntheticEvent): boolean {
  return target instanceof Element && target.closest("input, textarea, [contenteditable]") !== null;
}

/** A finger's press is heard by the whole screen around the button, a key's only by the button. */
function HoldButton({ isHeld, onHold, onRelease }: { isHeld: boolean; onHold: () => void; onRelease: () => void }) {
  const holdByKey = ({ key, repeat }: KeyboardEvent) => (key === " " || key === "Enter") && !repeat && onHold();
  return (
    <div className="flex select-none flex-col gap-2 text-center">
      <QuorviPrimaryButton
        className="min-h-14 touch-none"
        onPointerLeave={onRelease}
        onKeyDown={holdByKey}
        onKeyUp={onRelease}
        onBlur={onRelease}
      >
        Mantener pulsado para escanear
      </QuorviPrimaryButton>
      <p className="text-muted text-small">
        {isHeld ? "Escaneando..." : "La lectura se activa solo mientras mantienes presionado."}
      </p>
    </div>
  );
}

/** A camera that nobody looks through is for somebody else. The system's own question for it isn't such a moment. */
function useCloseWhenUnseen(isCameraOpen: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isCameraOpen) return;
    const release = () => close();
    window.addEventListener(RELEASE_RESOURCES_EVENT, release);
    return () => window.removeEventListener(RELEASE_RESOURCES_EVENT, release);
  }, [isCameraOpen]);
}
