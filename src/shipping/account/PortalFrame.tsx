import { EllipsisVertical } from "lucide-react";
import { type CSSProperties, useEffect, useState } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { setNativeEmbeddedPortalKeyboardMode, setNativeModalSystemBarsSolid } from "../../core/native/systemBars";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { OverlayMenu } from "../../ui/menu/OverlayMenu";
import { KEYBOARD_OPEN_PX } from "../../ui/modal/keyboardMetrics";
import { useKeyboardViewportState } from "../../ui/modal/keyboardViewportStore";
import { PortalWarning } from "./PortalWarning";
import { portalAddresses } from "./portalAddresses";
import { envios99PortalShortcuts } from "./portalShortcuts";
import { usePortalWarning, useSignInNudge } from "./portalVisits";

export interface PortalFrameProps {
  /** The address of the first page. */
  address: string;
  /** "createAccount" leads the person back afterwards, to connect the new account. */
  mode?: "portal" | "createAccount";
  walletAllowed?: boolean;
  onClose?: () => void;
  onContinueAccountCreated: () => void;
}

const ALLOWED_DEVICES = "clipboard-read; clipboard-write; fullscreen; web-share; keyboard-map; virtual-keyboard";
const ALLOWED_ACTIONS = [
  ...["allow-downloads", "allow-forms", "allow-modals", "allow-popups", "allow-popups-to-escape-sandbox"],
  ...["allow-same-origin", "allow-scripts", "allow-top-navigation-by-user-activation"],
].join(" ");

/**
 * Makes the frame ignore presses while a menu is open, because the page gets no events from inside a frame and the menu
 * couldn't close. It does so for half a second longer, since on touch screens the click follows the press that closes
 * the menu.
 */
const UNTOUCHED_BESIDE_MENU =
  "[transition:pointer-events_0s_500ms_allow-discrete] group-has-[[aria-expanded=true]]:pointer-events-none group-has-[[aria-expanded=true]]:[transition:none]";

/** Shows 99Envios' own site inside the application, below a bar with shortcuts to the pages that stores need most. */
export function PortalFrame({
  address,
  mode = "portal",
  walletAllowed = false,
  onClose,
  onContinueAccountCreated,
}: PortalFrameProps) {
  const [page, setPage] = useState({ address, visit: 0 });
  const [notice, setNotice] = useState("");
  const { isWarned, secondsLeft, acknowledge } = usePortalWarning();
  const isNudged = useSignInNudge();
  const { isKeyboardOpen, style } = useRoomAboveKeyboard();
  usePortalInShell();

  function open(target: string, nextNotice = ""): void {
    setPage({ address: target, visit: page.visit + 1 });
    setNotice(nextNotice);
  }

  const isCreating = mode === "createAccount";
  return (
    <div style={style} className="group relative flex h-full flex-col bg-surface">
      <div inert={isWarned} className="flex min-h-0 flex-1 flex-col">
        {!isKeyboardOpen && (
          <PortalBar walletAllowed={walletAllowed} isNudged={isNudged} onClose={onClose} onOpen={open} />
        )}
        {notice && (
          <p role="status" className="bg-warn-ground px-3 py-2 text-warn">
            {notice}
          </p>
        )}
        {isCreating && (
          <div className="flex items-center justify-between gap-3 border-line border-b px-3 py-2">
            <p>Cuando termines de crear la cuenta da click en continuar.</p>
            <QuorviPrimaryButton onClick={onContinueAccountCreated} className="shrink-0">
              Continuar
            </QuorviPrimaryButton>
          </div>
        )}
        <iframe
          // Each shortcut creates a new frame. So it works from any page of the portal, and "back" leads to Quorvi.
          key={page.visit}
          title={isCreating ? "Crear cuenta 99Envios" : "Portal 99Envios"}
          src={page.address}
          loading="eager"
          allow={ALLOWED_DEVICES}
          sandbox={ALLOWED_ACTIONS}
          referrerPolicy="origin"
          className={`min-h-0 w-full flex-1 overscroll-contain bg-white ${UNTOUCHED_BESIDE_MENU}`}
        />
      </div>
      {isWarned && <PortalWarning secondsLeft={secondsLeft} onAcknowledge={acknowledge} />}
    </div>
  );
}

interface PortalBarProps extends Pick<PortalFrameProps, "walletAllowed" | "onClose"> {
  isNudged: boolean;
  onOpen: (address: string, notice?: string) => void;
}

function PortalBar({ walletAllowed, isNudged, onOpen, onClose }: PortalBarProps) {
  const shortcuts = envios99PortalShortcuts.filter(({ isWallet }) => walletAllowed || !isWallet);
  return (
    <div role="toolbar" aria-label="Accesos 99Envios" className="flex items-center gap-2 border-line border-b p-2">
      <QuorviSecondaryButton
        onClick={() => onOpen(portalAddresses.signIn)}
        className={`max-sm:px-2 ${isNudged ? "motion-safe:animate-bounce" : ""}`}
      >
        Iniciar sesion
      </QuorviSecondaryButton>
      {walletAllowed && (
        <QuorviSecondaryButton onClick={() => onOpen(portalAddresses.wallet)} className="max-sm:px-2">
          Ver saldo
        </QuorviSecondaryButton>
      )}
      <OverlayMenu
        layer={{ id: "shipping:portal-menu", priority: 1_010 }}
        label="Mas accesos 99Envios"
        title="Mas accesos 99Envios"
        button={<EllipsisVertical size={18} aria-hidden />}
        className="grid size-11 shrink-0 place-items-center rounded-control border border-line hover:border-ink"
      >
        {(close) => (
          <MenuEntries
            entries={shortcuts.map((shortcut) => ({
              ...shortcut,
              open: () => onOpen(shortcut.address, shortcut.notice),
            }))}
            onClose={close}
          />
        )}
      </OverlayMenu>
      {onClose && (
        <QuorviSecondaryButton onClick={onClose} className="ml-auto max-sm:px-2">
          Salir
        </QuorviSecondaryButton>
      )}
    </div>
  );
}

/** Limits the portal's height to the space above the keyboard. The Android shell does this itself. */
function useRoomAboveKeyboard(): { isKeyboardOpen: boolean; style?: CSSProperties } {
  const isShell = isQuorviNativeAndroid();
  const keyboard = useKeyboardViewportState(!isShell);
  if (isShell) return { isKeyboardOpen: false };
  const visibleHeight = Math.round(keyboard.visibleViewportHeight) || window.innerHeight;
  return {
    isKeyboardOpen: keyboard.isKeyboardOpen || keyboard.keyboardHeight > KEYBOARD_OPEN_PX,
    style: { maxHeight: `calc(${visibleHeight}px - var(--quorvi-safe-top))` },
  };
}

/** Makes the Android shell draw dark bars around the portal, and leave space for a keyboard that opens inside it. */
function usePortalInShell(): void {
  useEffect(() => {
    const ignore = () => {};
    setNativeModalSystemBarsSolid(true, { darkMode: true }).catch(ignore);
    setNativeEmbeddedPortalKeyboardMode(true).catch(ignore);
    return () => {
      setNativeModalSystemBarsSolid(false).catch(ignore);
      setNativeEmbeddedPortalKeyboardMode(false).catch(ignore);
    };
  }, []);
}
