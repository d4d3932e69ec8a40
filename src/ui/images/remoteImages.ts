import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { fetchRemoteImageAsDataUrl } from "../../core/native/remoteImages";
import { raceImages } from "./raceImages";

/** A picture from the web in a form that a canvas may save; empty when it can't be had. The caller releases it. */
export async function loadRemoteImageObjectUrl(address: string): Promise<string> {
  const url = address.trim();
  if (!/^https?:\/\//i.test(url)) return "";
  if (!isQuorviNativeAndroid()) return raceImages([{ load: () => fetchImageAsObjectUrl(url, 5_000) }], 5_500);
  const timeoutMs = 3_500;
  const attempts = [() => fetchImageAsObjectUrl(url, timeoutMs), () => fetchRemoteImageAsDataUrl(url, { timeoutMs })];
  return raceImages(
    attempts.map((load) => ({ load })),
    5_000,
  );
}

async function fetchImageAsObjectUrl(address: string, limitMs: number): Promise<string> {
  try {
    const signal = AbortSignal.timeout(limitMs);
    const response = await fetch(address, { mode: "cors", credentials: "omit", cache: "force-cache", signal });
    const image = response.ok ? await response.blob() : undefined;
    return image?.size ? URL.createObjectURL(image) : "";
  } catch {
    return "";
  }
}
