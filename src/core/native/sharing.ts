import {
  type NativeCopyAnswer,
  type NativeOpenAnswer,
  type NativeShareAnswer,
  QuorviFileSaver,
  type ShareFileOptions,
} from "./fileSaverPlugin";
import {
  callNativePluginInTime,
  isNativeCancellation,
  isNativePluginTimeout,
  isQuorviNativeAndroid,
  loadPluginModule,
  withNativePluginTimeout,
} from "./nativeBridge";

/** Handing texts, files and pictures to other applications, and taking a debt file that another one hands over. */
interface ShareResult {
  shared: boolean;
  /** Whether there was a way to share at all. */
  supported: boolean;
  native: boolean;
  cancelled: boolean;
  timeout?: true;
}

interface TimedOut {
  supported: false;
  native: true;
  timeout: true;
}

const TIMED_OUT: TimedOut = { supported: false, native: true, timeout: true };

export async function shareNativeContent({ title = "", text = "", url = "" }): Promise<ShareResult> {
  const isNative = typeof globalThis.navigator?.share !== "function";
  const outcome = { shared: false, supported: true, native: isNative, cancelled: false };
  // Browsers take an empty address for this page's own, and the shell refuses it.
  const content = url ? { title, text, url } : { title, text };
  try {
    if (!isNative) await navigator.share(content);
    else if (!(await shareThroughShell(content))) return { ...outcome, supported: false, native: false };
    return { ...outcome, shared: true };
  } catch (error) {
    if (isNativeCancellation(error)) return { ...outcome, cancelled: true };
    if (!isNative) throw error;
    if (isNativePluginTimeout(error)) return { ...outcome, ...TIMED_OUT };
    return { ...outcome, supported: false, native: false };
  }
}

/** False where there is no shell to share through. */
async function shareThroughShell(content: { title: string; text: string; url?: string }): Promise<boolean> {
  const plugin = isQuorviNativeAndroid() ? await loadPluginModule(() => import("@capacitor/share")) : undefined;
  if (!plugin) return false;
  const dialogTitle = content.title || "Compartir";
  await withNativePluginTimeout(plugin.Share.share({ ...content, dialogTitle }), undefined, "share-content");
  return true;
}

export async function shareNativeBase64File({
  filename = "quorvi-archivo.png",
  base64Content = "",
  mimeType = "application/octet-stream",
  title = "",
  text = "",
  dialogTitle = title || "Compartir",
  packageName = "",
  shareTarget = "",
  recipientPhone = "",
}: Partial<ShareFileOptions>): Promise<NativeShareAnswer | (TimedOut & { shared: false }) | null> {
  const content = { filename, base64Content, mimeType, title, text, dialogTitle };
  return callNativePluginInTime({
    label: "share-base64-file",
    call: () => QuorviFileSaver.shareBase64File({ ...content, packageName, shareTarget, recipientPhone }),
    neutral: null,
    late: { shared: false, ...TIMED_OUT },
  });
}

type CopyResult = NativeCopyAnswer | (TimedOut & { copied: false }) | null;

export function copyNativeTextToClipboard({ text = "", label = "Quorvi" }): Promise<CopyResult> {
  return callNativePluginInTime({
    label: "copy-text",
    call: () => QuorviFileSaver.copyTextToClipboard({ text, label }),
    neutral: null,
    late: { copied: false, ...TIMED_OUT },
  });
}

export async function copyNativeBase64ImageToClipboard({
  filename = "quorvi-imagen.png",
  base64Content = "",
  mimeType = "image/png",
}): Promise<CopyResult> {
  const answer = await callNativePluginInTime({
    label: "copy-base64-image",
    call: () => QuorviFileSaver.copyBase64ImageToClipboard({ filename, base64Content, mimeType }),
    neutral: null,
    late: { copied: false, ...TIMED_OUT } as const,
  });
  // A copied text that the shell can't read back from the clipboard isn't there for the person either.
  return answer && "verified" in answer && answer.verified === false ? { ...answer, copied: false } : answer;
}

/** A file that another application handed over; each comes once. */
export function consumeNativeDebtImportFile(): Promise<NativeOpenAnswer | (TimedOut & { opened: false }) | null> {
  return callNativePluginInTime({
    label: "consume-debt-import-file",
    call: () => QuorviFileSaver.consumeDebtImportFile(),
    neutral: null,
    late: { opened: false, ...TIMED_OUT },
  });
}
