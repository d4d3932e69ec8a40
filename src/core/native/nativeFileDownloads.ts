/*
 * Offers a file to the shell's plugin first and turns to the browser's own download when the
 * plugin doesn't report it as saved. An address that the shell doesn't save itself is fetched here
 * and goes on as a blob. The saving functions end in one record that tells which side saved the
 * file. Downloading a web address as a blob also tries the shell before the browser, while a text
 * file from the device comes through the shell alone. A rejection from the plugin is passed on to
 * the caller, except in downloadUrlFileAsBlob, where it leads to a fetch.
 */
import { fetchFile, isWebAddress, readBase64AsBlob, readBlobAsBase64 } from "./fileContents";
import { withFilePicker } from "./filePickerMarks";
import {
  downloadNativeUrlFileAsBase64,
  type NativeOpenAnswer,
  type NativeSaveAnswer,
  openNativeTextFile,
  saveNativeBase64File,
  saveNativeBase64FileToDownloads,
  saveNativeTextFile,
  saveNativeUrlFileToDownloads,
} from "./fileSaverPlugin";
import { isQuorviNativeAndroid } from "./nativeBridge";

/** Saving and reading files, the same for a screen in a browser and in the Android shell. */
export interface FileSaveResult extends NativeSaveAnswer {
  /** Whether the person has the file. Callers say so only then. */
  saved: boolean;
  native: boolean;
  /**
   * True once the link has been clicked; the page isn't told whether the browser finished the
   * download.
   */
  browserDownload: boolean;
}

/**
 * The browser may still be reading the blob after the click returns, so revoking the address at
 * once could break the download.
 */
const OBJECT_URL_LIFETIME_MS = 30_000;

const SAVED_TO_DEVICE = "Quorvi guardo el archivo en tu dispositivo.";
const SAVED_TO_DOWNLOADS = "Quorvi guardo el archivo en Descargas.";

export async function saveTextFileWithNativePicker({
  filename = "quorvi-backup.json",
  content = "",
  mimeType = "application/json;charset=utf-8",
  notificationTitle = "Copia de seguridad guardada",
  notificationBody = SAVED_TO_DEVICE,
}): Promise<FileSaveResult> {
  const file = { filename, content, mimeType, notificationTitle, notificationBody };
  // A cancelled picker rejects, which skips the fallback below: nobody who cancelled gets a
  // browser download instead.
  const answer = await withFilePicker(() => saveNativeTextFile(file));
  return answer?.saved
    ? savedNatively(answer)
    : saveInBrowser(new Blob([content], { type: mimeType }), filename, mimeType);
}

/**
 * Only the blob is required. The defaults belong to the saving functions and differ, such as a
 * .zip name for the picker and a .jpg name for the downloads folder.
 */
export interface BlobToSave {
  filename?: string;
  blob: Blob;
  mimeType?: string;
  notificationTitle?: string;
  notificationBody?: string;
}

export async function saveBlobFileWithNativePicker({
  filename = "quorvi-archivo.zip",
  blob,
  mimeType = "application/octet-stream",
  notificationTitle = "Archivo guardado",
  notificationBody = SAVED_TO_DEVICE,
}: BlobToSave): Promise<FileSaveResult> {
  // The type is no guard at run time. Any other value ends here with size 0 instead of failing in
  // the encoding or in createObjectURL.
  if (!(blob instanceof Blob)) return notSaved(filename, mimeType);
  // Asked before the encoding, so that a browser doesn't turn a whole blob into base64 for
  // nothing.
  if (isQuorviNativeAndroid()) {
    // The encoding runs inside the callback, so it belongs to the stretch that withFilePicker
    // covers.
    const answer = await withFilePicker(async () => {
      const base64Content = await readBlobAsBase64(blob);
      return saveNativeBase64File({ filename, base64Content, mimeType, notificationTitle, notificationBody });
    });
    if (answer?.saved) return savedNatively(answer);
  }
  return saveInBrowser(blob, filename, mimeType);
}

export async function saveBlobFileToDownloads({
  filename = "quorvi-archivo.jpg",
  blob,
  mimeType = "application/octet-stream",
  notificationTitle = "Archivo guardado",
  notificationBody = SAVED_TO_DOWNLOADS,
  notify = true,
}: BlobToSave & { notify?: boolean }): Promise<FileSaveResult> {
  if (!(blob instanceof Blob)) return notSaved(filename, mimeType);
  if (isQuorviNativeAndroid()) {
    const base64Content = await readBlobAsBase64(blob);
    const file = { filename, base64Content, mimeType, notificationTitle, notificationBody, notify };
    const answer = await saveNativeBase64FileToDownloads(file);
    if (answer?.saved) return savedNatively(answer);
  }
  return saveInBrowser(blob, filename, mimeType);
}

export async function saveUrlFileToDownloads({
  filename = "quorvi-archivo.jpg",
  sourceUrl = "",
  mimeType = "application/octet-stream",
  notificationTitle = "Archivo guardado",
  notificationBody = SAVED_TO_DOWNLOADS,
  notify = true,
}): Promise<FileSaveResult> {
  const address = sourceUrl.trim();
  // The trimmed address is the one that is checked, sent and fetched. Another kind of address
  // gives a not-saved record, while a failed fetch further down rejects.
  if (!isWebAddress(address)) return notSaved(filename, mimeType);
  const notice = { notificationTitle, notificationBody, notify };
  const answer = await saveNativeUrlFileToDownloads({ filename, sourceUrl: address, mimeType, ...notice });
  if (answer?.saved) return savedNatively(answer);
  const blob = await fetchFile(address);
  // The type that came with the fetched file wins; the given one fills in when the blob has none.
  // In the shell this second attempt hands over the content instead of the address.
  return saveBlobFileToDownloads({ filename, blob, mimeType: blob.type || mimeType, ...notice });
}

/** Null for an address that isn't a web address. */
export async function downloadUrlFileAsBlob({
  sourceUrl = "",
  mimeType = "application/octet-stream",
}): Promise<Blob | null> {
  const address = sourceUrl.trim();
  if (!isWebAddress(address)) return null;
  try {
    const answer = await downloadNativeUrlFileAsBase64({ sourceUrl: address, mimeType });
    const blob = readBase64AsBlob(answer?.base64Content ?? "", answer?.mimeType || mimeType);
    // A missing blob and an empty one both count as no answer, and the browser fetches the address
    // itself.
    if (blob?.size) return blob;
  } catch (error) {
    console.warn("No se pudo descargar la URL con el puente nativo; se intentara desde el navegador.", error);
  }
  return fetchFile(address);
}

/** Null in a browser, where the page's own file input does it. */
export async function openTextFileWithNativePicker({
  mimeType = "application/json",
} = {}): Promise<(NativeOpenAnswer & { native?: true }) | null> {
  const answer = await withFilePicker(() => openNativeTextFile({ mimeType }));
  // The text of an opened file is always a string, also when the plugin left it out. An answer
  // that opened nothing is passed on as it came, without the native mark.
  return answer?.opened ? { ...answer, text: String(answer.text ?? ""), native: true } : answer;
}

function savedNatively(answer: NativeSaveAnswer): FileSaveResult {
  // The fixed fields come after the spread, so they win over fields of the same name in the
  // plugin's answer.
  return { ...answer, saved: true, native: true, browserDownload: false };
}

/** The browser's own download. In the Android shell it leads nowhere: what the shell didn't save is not saved. */
function saveInBrowser(blob: Blob, filename: string, mimeType: string): FileSaveResult {
  const saved = !isQuorviNativeAndroid();
  if (saved) downloadInBrowser(blob, filename);
  return { saved, native: false, browserDownload: saved, filename, mimeType, sizeBytes: blob.size };
}

function downloadInBrowser(file: Blob, filename: string): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement("a");
  link.href = address;
  link.download = filename;
  link.rel = "noreferrer";
  // Some older browsers ignore a click on a link that isn't in the document.
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), OBJECT_URL_LIFETIME_MS);
}

function notSaved(filename: string, mimeType: string): FileSaveResult {
  return { saved: false, native: false, browserDownload: false, filename, mimeType, sizeBytes: 0 };
}
