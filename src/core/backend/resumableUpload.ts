import type { UploadMetadata } from "firebase/storage";
import { isDeviceOnline, OFFLINE } from "../native/deviceNetwork";
import { limitSilence } from "../runtime/silenceLimit";
import { withTimeout } from "../runtime/timeLimits";
import { loadFileService } from "./storeMedia";

export interface UploadProgress {
  transferred: number;
  total: number;
  /** A whole number. */
  percent: number;
}

interface ResumableUpload {
  path: string;
  file: Blob;
  metadata: UploadMetadata;
  onProgress?: (progress: UploadProgress) => void;
}

const STALL_LIMIT_MS = 30_000;
const ADDRESS_LIMIT_MS = 20_000;

/**
 * Sends a public file in parts, and gives the address that opens it. The SDK goes on trying for ten minutes without a network:
 * here somebody waits, and hears of it once nothing has moved for a while.
 */
export async function uploadWithProgress({ path, file, metadata, onProgress }: ResumableUpload): Promise<string> {
  if (!isDeviceOnline()) throw new Error(OFFLINE);
  const [{ firebaseStorage }, { getDownloadURL, ref, uploadBytesResumable }] = await loadFileService();
  const place = ref(firebaseStorage, path);
  const upload = uploadBytesResumable(place, file, metadata);

  const silence = limitSilence(STALL_LIMIT_MS);
  let transferred = 0;
  const follow = (bytes: number) => {
    if (bytes > transferred) silence.hear();
    transferred = bytes;
    onProgress?.({ transferred, total: file.size, percent: Math.round((transferred / file.size) * 100) });
  };
  await new Promise<void>((resolve, reject) => {
    silence.signal.onabort = () => {
      upload.cancel();
      reject(new Error(OFFLINE));
    };
    upload.on("state_changed", ({ bytesTransferred }) => follow(bytesTransferred), reject, resolve);
  }).finally(silence.end);
  return withTimeout(getDownloadURL(place), ADDRESS_LIMIT_MS, OFFLINE);
}
