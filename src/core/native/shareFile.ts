/*
 * Prefers the Android shell and treats a throw, a timeout or an unclear answer there as no answer
 * at all, so that the browser's share window still gets its turn.
 */
import { readBlobAsBase64 } from "./fileContents";
import { isNativeCancellation, isQuorviNativeAndroid } from "./nativeBridge";
import { shareNativeBase64File } from "./sharing";

interface SharedFile {
  file: Blob;
  filename: string;
  title: string;
  text: string;
  /** Above the list of applications. */
  dialogTitle: string;
}

/** Hands a file to another application: through the Android shell, else in the browser's own window. */
export async function shareFile(shared: SharedFile): Promise<"shared" | "cancelled" | "unavailable"> {
  if (isQuorviNativeAndroid()) {
    const outcome = await shareThroughShell(shared).catch(() => undefined);
    if (outcome) return outcome;
  }
  const { file, filename, title, text } = shared;
  const content = { title, text, files: [new File([file], filename, { type: file.type })] };
  if (!canShare(content)) return "unavailable";
  try {
    await navigator.share(content);
    return "shared";
  } catch (error) {
    // Closing the share window rejects the promise too, so it is told apart here; other errors go
    // on to the caller.
    if (isNativeCancellation(error)) return "cancelled";
    throw error;
  }
}

async function shareThroughShell({ file, ...shared }: SharedFile): Promise<"shared" | "cancelled" | undefined> {
  const base64Content = await readBlobAsBase64(file);
  const answer = await shareNativeBase64File({ ...shared, base64Content, mimeType: file.type });
  if (!answer || "timeout" in answer) return undefined;
  if (answer.cancelled) return "cancelled";
  // One of the three fields is enough to count as shared; with none of them the browser is tried
  // next.
  return answer.shared || answer.completed || answer.activityType ? "shared" : undefined;
}

function canShare(content: ShareData): boolean {
  try {
    // Where `canShare` doesn't exist, calling it throws, and the catch turns that into false.
    return typeof navigator.share === "function" && navigator.canShare(content);
  } catch {
    return false;
  }
}
