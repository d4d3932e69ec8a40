/*
 * Describes the messages exchanged with the shell's file plugin and registers it once as
 * `QuorviFileSaver`. The functions at the end pass a file or options to one plugin method through
 * `callNativePlugin`, with null as the neutral answer. Methods without such a function are called
 * on the exported plugin itself, as the file operation guard does.
 */
import { registerPlugin } from "@capacitor/core";
import { callNativePlugin } from "./nativeBridge";

/** The shell's plugin for files: saving, opening, sharing, the clipboard, and a notice while a file is being made. */
interface SaveNotice {
  notificationTitle: string;
  notificationBody: string;
}

/**
 * The fields are optional because nothing here checks what the shell sends. A caller has to look
 * at `saved` and at the address before relying on them.
 */
export interface NativeSaveAnswer {
  saved?: boolean;
  /** Where the file lies, for opening it later. */
  uri?: string;
  path?: string;
  filename?: string;
  mimeType?: string;
  sizeBytes?: number;
}

export interface NativeOpenAnswer {
  opened?: boolean;
  text?: string;
  filename?: string;
}

export interface ShareFileOptions {
  filename: string;
  base64Content: string;
  mimeType: string;
  title: string;
  text: string;
  dialogTitle: string;
  packageName: string;
  /** With "whatsapp" and a phone number the file goes straight into that chat. */
  shareTarget: string;
  recipientPhone: string;
}

export interface NativeShareAnswer {
  shared?: boolean;
  completed?: boolean;
  activityType?: string;
  cancelled?: boolean;
}

export interface NativeCopyAnswer {
  copied?: boolean;
  verified?: boolean;
}

/**
 * The three kinds differ in how the content travels. Text goes as it is, base64 takes about a
 * third more room (3 MB become 4 MB), and a `UrlFile` carries just the address, so its bytes don't
 * cross the bridge with the request.
 */
type TextFile = SaveNotice & { filename: string; content: string; mimeType: string };
type Base64File = SaveNotice & { filename: string; base64Content: string; mimeType: string };
type UrlFile = SaveNotice & { filename: string; sourceUrl: string; mimeType: string };

/**
 * Opening needs all four values, while a save answer may lack any of them, so they must be filled
 * in before one is turned into the other.
 */
export interface SavedFile {
  uri: string;
  path: string;
  filename: string;
  mimeType: string;
}

interface FileSaverPlugin {
  saveTextFile(file: TextFile): Promise<NativeSaveAnswer>;
  saveBase64File(file: Base64File): Promise<NativeSaveAnswer>;
  saveBase64FileToDownloads(file: Base64File & { notify: boolean }): Promise<NativeSaveAnswer>;
  saveUrlFileToDownloads(file: UrlFile & { notify: boolean }): Promise<NativeSaveAnswer>;
  /**
   * The content comes back to the page here and isn't described as a saved file; it may also be
   * absent.
   */
  downloadUrlFileAsBase64(file: {
    sourceUrl: string;
    mimeType: string;
  }): Promise<{ base64Content?: string; mimeType?: string }>;
  openTextFile(options: { mimeType: string }): Promise<NativeOpenAnswer>;
  openDownloadedFile(file: SavedFile): Promise<{ opened?: boolean }>;
  shareBase64File(options: ShareFileOptions): Promise<NativeShareAnswer>;
  copyBase64ImageToClipboard(image: {
    filename: string;
    base64Content: string;
    mimeType: string;
  }): Promise<NativeCopyAnswer>;
  copyTextToClipboard(options: { text: string; label: string }): Promise<NativeCopyAnswer>;
  consumeDebtImportFile(): Promise<NativeOpenAnswer>;
  startBackgroundFileOperation(notice: { title: string; body: string }): Promise<unknown>;
  stopBackgroundFileOperation(): Promise<unknown>;
}

export const QuorviFileSaver = registerPlugin<FileSaverPlugin>("QuorviFileSaver");

// Without a time limit: the person may be choosing a place.
export const saveNativeTextFile = (file: TextFile) => callNativePlugin(() => QuorviFileSaver.saveTextFile(file), null);
/**
 * The call is handed over as a function, so nothing is sent until `callNativePlugin` runs it.
 * Callers must expect null as well as an answer with fields left out.
 */
export const saveNativeBase64File = (file: Base64File) =>
  callNativePlugin(() => QuorviFileSaver.saveBase64File(file), null);
export const saveNativeBase64FileToDownloads = (file: Base64File & { notify: boolean }) =>
  callNativePlugin(() => QuorviFileSaver.saveBase64FileToDownloads(file), null);
export const saveNativeUrlFileToDownloads = (file: UrlFile & { notify: boolean }) =>
  callNativePlugin(() => QuorviFileSaver.saveUrlFileToDownloads(file), null);
export const downloadNativeUrlFileAsBase64 = (file: { sourceUrl: string; mimeType: string }) =>
  callNativePlugin(() => QuorviFileSaver.downloadUrlFileAsBase64(file), null);
export const openNativeTextFile = (options: { mimeType: string }) =>
  callNativePlugin(() => QuorviFileSaver.openTextFile(options), null);
/**
 * Takes the description of a file saved earlier, not its content.
 */
export const openNativeDownloadedFile = (file: SavedFile) =>
  callNativePlugin(() => QuorviFileSaver.openDownloadedFile(file), null);
