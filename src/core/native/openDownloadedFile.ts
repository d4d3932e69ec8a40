import { isWebAddress } from "./fileContents";
import { openNativeDownloadedFile, type SavedFile } from "./fileSaverPlugin";

/** Shows a file that was saved before: in the device's viewer, or in a new tab. */
export async function openDownloadedFileFromDevice({
  uri = "",
  path = "",
  sourceUrl = "",
  filename = "quorvi-archivo.pdf",
  mimeType = "application/pdf",
}: Partial<SavedFile> & { sourceUrl?: string }): Promise<Partial<SavedFile> & { opened: boolean; native: boolean }> {
  const answer = await openNativeDownloadedFile({ uri, path, filename, mimeType });
  if (answer?.opened) return { filename, mimeType, ...answer, opened: true, native: true };
  const address = [sourceUrl, uri, path].map((text) => text.trim()).find(Boolean) ?? "";
  return { opened: openInNewTab(address), native: false, filename, mimeType };
}

/**
 * The new page learns nothing of this one. A window opened with "noopener" would do the same, but browsers then give no
 * window back, and whether it opened stays unknown: hence a blank tab that is cut loose before it goes anywhere. It
 * follows a link of its own, since an address given from here would bring this page's along.
 */
function openInNewTab(address: string): boolean {
  if (!isWebAddress(address) && !/^blob:/i.test(address)) return false;
  const tab = window.open("", "_blank");
  if (!tab) return false;
  tab.opener = null;
  const link = tab.document.createElement("a");
  link.href = address;
  link.referrerPolicy = "no-referrer";
  tab.document.body.append(link);
  link.click();
  return true;
}

const ADDRESS_LIFETIME_MS = 60_000;

/** Opens a file that is still in memory. */
export function openBlobInNewTab(file: Blob): boolean {
  const address = URL.createObjectURL(file);
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFETIME_MS);
  return openInNewTab(address);
}
