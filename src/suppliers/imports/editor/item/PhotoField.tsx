import { ClipboardPaste, ImageUp } from "lucide-react";
import type { ClipboardEvent } from "react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../../../ui/controls/useFileChooser";
import { ItemPhoto } from "../ItemPhoto";
import type { ImportPanel } from "../importPanel";
import { useItemDraft } from "./itemFields";
import { pasteImportItemPhoto, setImportItemPhoto } from "./itemPhoto";

export function PhotoField({ panel }: { panel: ImportPanel }) {
  const photo = useItemDraft(panel, ({ imageAsset }) => imageAsset);
  const isAwaited = useStore(panel.store, ({ itemEditing }) => itemEditing?.isPhotoAwaited);
  const { chooseFile, input } = useFileChooser({
    label: "Foto del producto",
    accept: "image/*",
    onChoose: (file) => void setImportItemPhoto(panel, file),
  });
  const paste = (event: ClipboardEvent) => {
    const picture = [...event.clipboardData.items].find(({ type }) => type.startsWith("image/"))?.getAsFile();
    if (!picture) return;
    event.preventDefault();
    void setImportItemPhoto(panel, picture);
  };
  return (
    <section
      // biome-ignore lint/a11y/noNoninteractiveTabindex: what is pasted goes where the focus is
      tabIndex={0}
      aria-label="Foto del producto. Pega una imagen desde el portapapeles."
      onPaste={paste}
      className="flex flex-wrap items-center gap-3 rounded-card border border-line border-dashed p-3"
    >
      <ItemPhoto address={photo} className="size-20" />
      <div className="min-w-48 flex-1">
        <h3 className="font-semibold">Foto del producto</h3>
        <p className="text-muted text-small">
          Sube una foto o pégala aquí con Ctrl+V o desde el portapapeles de Android.
        </p>
      </div>
      <div className="grid w-full grid-cols-2 gap-2 sm:w-auto">
        <QuorviSecondaryButton icon={ClipboardPaste} onClick={() => pasteImportItemPhoto(panel)}>
          Pegar foto
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={ImageUp} loading={isAwaited} onClick={chooseFile}>
          Subir foto
        </QuorviSecondaryButton>
      </div>
      {input}
    </section>
  );
}
