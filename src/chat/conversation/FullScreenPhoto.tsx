import { X } from "lucide-react";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { closeOverlays, useChat, useChatStore } from "../app/chatState";

/** Shows a photo over the whole screen. */
export function FullScreenPhoto() {
  const store = useChatStore();
  const source = useChat(({ overlays }) => overlays.viewOnceImage);
  if (!source) return null;
  return (
    <OverlayPortal>
      <div
        role="dialog"
        aria-modal="true"
        aria-label="Foto"
        className="fixed inset-0 z-600 grid place-items-center bg-black/95 p-2"
      >
        {/* A photo that can be seen only once must not be saved, so it has no context menu. */}
        <img
          src={source}
          alt="Pantalla completa"
          draggable={false}
          onContextMenu={(event) => event.preventDefault()}
          className="select-none max-h-full max-w-full object-contain"
        />
        <button
          type="button"
          aria-label="Cerrar"
          onClick={() => closeOverlays(store, "viewOnceImage")}
          className="absolute top-[calc(var(--quorvi-safe-top,0px)+0.75rem)] right-3 grid size-11 place-items-center rounded-full bg-white/15 text-white"
        >
          <X size={22} aria-hidden />
        </button>
      </div>
    </OverlayPortal>
  );
}
