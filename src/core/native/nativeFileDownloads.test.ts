// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

/**
 * Imported inside each test, once that test has set up its shell or its stubs.
 */
const openModule = () => import("./nativeFileDownloads");

/**
 * What the clicked links carried. An empty list means that no browser download was started.
 */
let downloads: { name: string; relation: string }[] = [];

beforeEach(() => {
  downloads = [];
  // jsdom doesn't implement object addresses, so there is nothing to spy on and both functions are
  // assigned outright.
  URL.createObjectURL = vi.fn(() => "blob:1");
  URL.revokeObjectURL = vi.fn();
  // Needs a plain function and not an arrow, because the clicked link arrives as its this value.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    downloads.push({ name: this.download, relation: this.rel });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test("a browser downloads the file, and its address lives half a minute", async () => {
  // The clock has to be fake before the save, or the timer that revokes the address would be a
  // real one.
  vi.useFakeTimers();
  const { saveBlobFileToDownloads, saveTextFileWithNativePicker } = await openModule();
  const blob = new Blob([new Uint8Array(1_000)]);
  expect(await saveBlobFileToDownloads({ blob, filename: "qr.png" })).toMatchObject({
    saved: true,
    native: false,
    browserDownload: true,
    sizeBytes: 1_000,
  });
  expect(downloads).toEqual([{ name: "qr.png", relation: "noreferrer" }]);
  // One millisecond short of the 30,000 the address lives; the next single step reaches the limit.
  vi.advanceTimersByTime(29_999);
  expect(URL.revokeObjectURL).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(URL.revokeObjectURL).toHaveBeenCalledWith("blob:1");
  // The size counts bytes and not characters: ñ takes two in UTF-8.
  expect(await saveTextFileWithNativePicker({ content: "ñ" })).toMatchObject({ sizeBytes: 2 });
});

test("the shell gets the file's content, and its answer tells where the file lies", async () => {
  const { calls } = openAndroidShell({ QuorviFileSaver: { saveBase64File: { saved: true, uri: "content://1" } } });
  const { saveBlobFileWithNativePicker } = await openModule();
  const saved = { saved: true, native: true, uri: "content://1" };
  expect(await saveBlobFileWithNativePicker({ blob: new Blob(["hola"]) })).toMatchObject(saved);
  // No filename was given, so the default of the picker's function for blobs reaches the shell.
  expect(calls[0]?.options).toMatchObject({ base64Content: btoa("hola"), filename: "quorvi-archivo.zip" });
  expect(downloads).toHaveLength(0);
});

/**
 * The first case is a plugin that answers without having saved, the second a shell without the
 * plugin. Both fall through to the browser's way of saving, which refuses inside the shell, so no
 * link is clicked.
 */
const notSaved = { saved: false };
test.each([
  { shell: "saves nothing", plugins: { saveTextFile: notSaved, saveBase64FileToDownloads: notSaved } },
  { shell: "can't save", plugins: undefined },
])("what a shell that $shell was to save counts as not saved: its browser has no downloads", async ({ plugins }) => {
  openAndroidShell(plugins && { QuorviFileSaver: plugins });
  const { saveBlobFileToDownloads, saveTextFileWithNativePicker } = await openModule();
  const answer = { saved: false, native: false, browserDownload: false };
  expect(await saveTextFileWithNativePicker({ content: "{}" })).toMatchObject(answer);
  expect(await saveBlobFileToDownloads({ blob: new Blob(["hola"]) })).toMatchObject(answer);
  expect(downloads).toHaveLength(0);
});

test("a press on back belongs to the file picker until it has closed, also when it was cancelled", async () => {
  const cancelled = Object.assign(new Error("Guardado cancelado"), { code: "FILE_SAVE_CANCELLED" });
  let pickerWasMarked = false;
  openAndroidShell({
    QuorviFileSaver: {
      // The mark is read inside the plugin's method because that is the moment the picker would be
      // open. Throwing right after it stands for a person who cancels, and shows that the block on
      // back also outlives a failure.
      saveTextFile: () => {
        pickerWasMarked = window.__quorviNativeFilePickerOpen === true;
        throw cancelled;
      },
    },
  });
  const { saveTextFileWithNativePicker } = await openModule();
  const { isNativeFilePickerBackBlocked } = await import("./backButton");
  const { isNativeFileSaveCancelled } = await import("./fileErrors");
  vi.useFakeTimers();
  const failure = await saveTextFileWithNativePicker({}).catch((error: unknown) => error);
  expect(isNativeFileSaveCancelled(failure)).toBe(true);
  expect(pickerWasMarked).toBe(true);
  // The press is still blocked 2,499 ms after the picker closed. With the next 251 ms the total is
  // 2,750, and by then the block has ended and its deadline is back at 0.
  vi.advanceTimersByTime(2_499);
  expect(isNativeFilePickerBackBlocked()).toBe(true);
  vi.advanceTimersByTime(251);
  expect(isNativeFilePickerBackBlocked()).toBe(false);
  expect(window.__quorviNativeFilePickerBackBlockUntil).toBe(0);
});

test("a file is fetched from a web address only, and a failed download is told", async () => {
  const fetchFile = vi.fn().mockResolvedValue(new Response("", { status: 404 }));
  vi.stubGlobal("fetch", fetchFile);
  const { saveUrlFileToDownloads } = await openModule();
  // An address of another kind is answered with a plain not-saved record before any request goes
  // out. From a web address, a bad status and an empty body each reject with their own message.
  expect(await saveUrlFileToDownloads({ sourceUrl: "ftp://host/a.jpg" })).toMatchObject({ saved: false, sizeBytes: 0 });
  expect(fetchFile).not.toHaveBeenCalled();
  await expect(saveUrlFileToDownloads({ sourceUrl: "https://host/a.jpg" })).rejects.toThrow("file_url_download_failed");
  fetchFile.mockResolvedValue(new Response(""));
  await expect(saveUrlFileToDownloads({ sourceUrl: "https://host/a.jpg" })).rejects.toThrow("file_url_download_empty");
});

test("the shell's download comes without its data address", async () => {
  // The prefix must go before decoding: what remains is the base64 of the three letters png, hence
  // the size of 3 below.
  const answer = { base64Content: `data:image/png;base64,${btoa("png")}`, mimeType: "image/png" };
  openAndroidShell({ QuorviFileSaver: { downloadUrlFileAsBase64: answer } });
  const { downloadUrlFileAsBlob } = await openModule();
  const blob = await downloadUrlFileAsBlob({ sourceUrl: "https://host/a.png" });
  expect(blob).toMatchObject({ size: 3, type: "image/png" });
});

test.each([
  { address: "https://host/guia.pdf", opens: true },
  { address: "blob:https://host/1", opens: true },
  { address: "javascript:alert(1)", opens: false },
  { address: "file:///storage/guia.pdf", opens: false },
  { address: "", opens: false },
])("a saved file at «$address» opens in a tab that knows nothing of this one: $opens", async ({ address, opens }) => {
  // The opener starts out as this window, so that the check for null proves it was cleared. The
  // document is a real one, so that the link written into it can be looked up.
  const tab = { opener: window, document: document.implementation.createHTMLDocument() };
  const open = vi.spyOn(window, "open").mockReturnValue(tab as unknown as Window);
  const { openDownloadedFileFromDevice } = await import("./openDownloadedFile");
  expect(await openDownloadedFileFromDevice({ sourceUrl: address })).toMatchObject({ opened: opens, native: false });
  // A refused address must not even open an empty tab.
  expect(open).toHaveBeenCalledTimes(opens ? 1 : 0);
  if (!opens) return;
  expect(tab.opener).toBeNull();
  const link = tab.document.querySelector("a");
  expect(link).toMatchObject({ href: address, referrerPolicy: "no-referrer" });
});

// Three shapes of failure: a record with a code, an error whose message is the code in lower case,
// and a bare text that matches nothing and gets the general message.
test.each([
  { error: { code: "FILE_OPEN_TOO_LARGE" }, message: "El archivo supera el limite permitido." },
  { error: new Error("file_open_invalid"), message: "No se pudo leer el archivo seleccionado." },
  { error: "something else", message: "No se pudo abrir la copia de seguridad." },
])("$message", async ({ error, message }) => {
  const { getNativeFileOpenErrorMessage } = await import("./fileErrors");
  expect(getNativeFileOpenErrorMessage(error)).toBe(message);
});
