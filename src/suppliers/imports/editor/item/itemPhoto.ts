import { readBlobAsBase64 } from "../../../../core/native/fileContents";
import { encodeImportPhoto } from "../../importPhoto";
import type { ImportPanel } from "../importPanel";
import { changeItem, type ItemEditing } from "../itemDraft";

const MAX_BYTES = 12 * 1024 * 1024;

/**
 * Adds a photo to the edited product. The import stores it as text, and a device holds hundreds of them, so it is
 * scaled down to the size at which it is shown.
 */
export async function setImportItemPhoto(panel: ImportPanel, file: Blob): Promise<void> {
  const tell = (message: string) => panel.getShell().showNotification(message, "error");
  if (!file.type.startsWith("image/")) return tell("Selecciona una imagen valida.");
  if (file.size > MAX_BYTES) return tell("La imagen supera el limite de 12 MB.");
  const { store } = panel;
  const editedId = store.getState().itemEditing?.draft.id;
  /** Does nothing if the product has been closed meanwhile. */
  const change = (changeEditing: (editing: ItemEditing) => ItemEditing) =>
    store.setState(({ itemEditing }) =>
      itemEditing?.draft.id === editedId ? { itemEditing: itemEditing && changeEditing(itemEditing) } : {},
    );
  change((editing) => ({ ...editing, isPhotoAwaited: true }));
  try {
    const imageAsset = await readPhotoAsText(file);
    change((editing) => changeItem(editing, { imageAsset }));
  } catch (error) {
    console.error("The photo could not be read:", error);
    tell("No se pudo cargar la foto del producto.");
  } finally {
    change((editing) => ({ ...editing, isPhotoAwaited: false }));
  }
}

async function readPhotoAsText(file: Blob): Promise<string> {
  const picture = await encodeImportPhoto(file, MAX_BYTES);
  if (!picture) throw new Error("import-item-photo-empty");
  return `data:${picture.type};base64,${await readBlobAsBase64(picture)}`;
}

/** Takes the photo from the system's clipboard, when the browser allows reading it. */
export async function pasteImportItemPhoto(panel: ImportPanel): Promise<void> {
  const tell = (message: string) => panel.getShell().showNotification(message, "error");
  let picture: Blob | undefined;
  try {
    for (const item of await navigator.clipboard.read()) {
      const type = item.types.find((each) => each.startsWith("image/"));
      if (type && !picture) picture = await item.getType(type);
    }
  } catch {
    return tell("No se pudo leer directamente. Mantén pulsada esta zona y usa Pegar, o presiona Ctrl+V.");
  }
  if (!picture) return tell("El portapapeles no contiene una imagen.");
  await setImportItemPhoto(panel, picture);
}
