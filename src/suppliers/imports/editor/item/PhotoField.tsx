/*
 * Offers three ways to give a product its photo: choosing a file, pressing the paste button, or
 * pasting into the area behind the buttons. Chosen files and pasted pictures both go to
 * `setImportItemPhoto`, while the paste button leaves reading the clipboard to
 * `pasteImportItemPhoto`. The result comes back through the store, as the draft's `imageAsset` and
 * the `isPhotoAwaited` flag.
 */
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
  // `PasteArea` covers the whole section because it is positioned absolutely. The group of buttons
  // is positioned too and comes later, so it lies on top and stays clickable.
  return (
    <section className="relative flex flex-wrap items-center gap-3 rounded-card border border-line border-dashed p-3">
      <PasteArea onPicture={(picture) => void setImportItemPhoto(panel, picture)} />
      <ItemPhoto address={photo} className="size-20" />
      <div className="min-w-48 flex-1">
        <h3 className="font-semibold">Foto del producto</h3>
        <p className="text-muted text-small">
          Sube una foto o pégala aquí con Ctrl+V o desde el portapapeles de Android.
        </p>
      </div>
      <div className="relative grid w-full grid-cols-2 gap-2 sm:w-auto">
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

/**
 * Takes a pasted picture, anywhere around the buttons. Phones offer to paste only into editable text, so it is
 * editable, and whatever is typed there is removed at once.
 */
function PasteArea({ onPicture }: { onPicture: (picture: File) => void }) {
  const paste = (event: ClipboardEvent) => {
    // Keeps the browser from inserting the pasted content, also when it holds no picture and is
    // ignored.
    event.preventDefault();
    // Takes the first picture among the items: with "text/html" before "image/png", the second is
    // used. The file must be fetched during the event, because the clipboard data can't be read
    // afterwards.
    const picture = [...event.clipboardData.items].find(({ type }) => type.startsWith("image/"))?.getAsFile();
    if (picture) onPicture(picture);
  };
  // `inputMode="none"` keeps the on-screen keyboard closed although the area is editable. React
  // renders no children here, so `replaceChildren` removes nothing that React manages.
  return (
    // biome-ignore lint/a11y/useSemanticElements: no field of the browser's own takes a picture
    <div
      role="textbox"
      aria-label="Foto del producto. Pega una imagen desde el portapapeles."
      tabIndex={0}
      contentEditable
      suppressContentEditableWarning
      inputMode="none"
      onPaste={paste}
      onInput={({ currentTarget }) => currentTarget.replaceChildren()}
      className="absolute inset-0 rounded-card caret-transparent focus:outline-2 focus:outline-ink"
    />
  );
}
