/*
 * Lets people attach a photo, a photo to view once or a document from a menu behind one button.
 * The open state lives in the store's overlays, while the number of files in progress is local. A
 * choice goes from a file input to sendFile, and the button shows a spinner until that settles.
 */
import { Eye, FileText, Image, Plus } from "lucide-react";
import { useRef, useState } from "react";
import { BusySpinner } from "../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { ChatButton } from "../app/ChatButton";
import { closeOverlays, openOverlay, useChat, useChatStore } from "../app/chatState";
import { type PickedKind, sendFile } from "./sendFile";

const LABEL = "Adjuntar";

export function AttachMenu() {
  const store = useChatStore();
  const features = useChat((state) => state.features);
  const isOpen = useChat(({ overlays }) => "attachMenu" in overlays);
  // A count instead of a flag, because a second file can be chosen while the first is still read:
  // 0, 1, 2, then 1 keeps the spinner.
  const [readCount, setReadCount] = useState(0);
  const box = useRef<HTMLDivElement>(null);
  useMenuKeys(box, isOpen);

  const close = () => closeOverlays(store, "attachMenu");
  const send = (kind: PickedKind) => async (file: File) => {
    close();
    setReadCount((count) => count + 1);
    await sendFile(store, file, kind);
    // This is reached after an unreadable file too, because sendFile turns that into a toast and
    // resolves.
    setReadCount((count) => count - 1);
  };
  const photo = useFileChooser({ label: "Foto", accept: "image/*", onChoose: send("photo") });
  const viewOncePhoto = useFileChooser({ label: "1 Vez", accept: "image/*", onChoose: send("viewOncePhoto") });
  // A picture chosen here goes out as a document with its own bytes, not scaled like the other
  // two.
  const document = useFileChooser({ label: "Doc", accept: "", onChoose: send("document") });

  const { enableImages, enableViewOnce, enableFiles } = features;
  // This stands below the hooks, which React needs in the same order on each render.
  if (!enableImages && !enableFiles) return null;
  const entries = [
    ...(enableImages ? [{ label: "Foto", icon: Image, open: photo.chooseFile }] : []),
    ...(enableImages && enableViewOnce ? [{ label: "1 Vez", icon: Eye, open: viewOncePhoto.chooseFile }] : []),
    ...(enableFiles ? [{ label: "Doc", icon: FileText, open: document.chooseFile }] : []),
  ];
  // The inputs stay outside the part that depends on isOpen, so that they outlive the menu, which
  // closes before the file is read.
  return (
    <div ref={box} data-quorvi-context-menu="true" className="shrink-0">
      <ChatButton
        label={LABEL}
        keepsKeyboard
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-busy={readCount > 0}
        onClick={() => (isOpen ? close() : openOverlay(store, "attachMenu", true))}
      >
        {readCount > 0 ? (
          <BusySpinner />
        ) : (
          <Plus size={22} aria-hidden className={`transition-transform ${isOpen ? "rotate-45" : ""}`} />
        )}
      </ChatButton>
      {photo.input}
      {viewOncePhoto.input}
      {document.input}
      {isOpen && (
        <div
          role="menu"
          aria-label={LABEL}
          className="absolute bottom-full left-2 z-20 mb-1 w-44 rounded-card border border-line bg-surface p-1 shadow-lg"
        >
          <MenuEntries entries={entries} onClose={close} />
        </div>
      )}
    </div>
  );
}
