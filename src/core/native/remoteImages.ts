import { CapacitorHttp, type HttpResponse } from "@capacitor/core";
import { callNativePlugin } from "./nativeBridge";

/**
 * A picture from the web as a data URL, fetched by the shell: it may open what another site keeps from our pages. Empty in
 * a browser, and when there is no picture to be had.
 */
export async function fetchRemoteImageAsDataUrl(address: string, { timeoutMs = 2_200 } = {}): Promise<string> {
  if (!/^https?:\/\//i.test(address)) return "";
  const request = {
    url: address,
    responseType: "arraybuffer",
    connectTimeout: timeoutMs,
    readTimeout: timeoutMs,
    shouldEncodeUrlParams: false,
  } as const;
  const response = await callNativePlugin(() => CapacitorHttp.get(request), null).catch(() => null);
  if (!response || response.status < 200 || response.status > 299) return "";
  const base64 = readBase64(response.data);
  return base64 && `data:${readImageType(response, address)};base64,${base64}`;
}

/** The shell gives bytes as base64; a JSON answer comes as an object. */
function readBase64(data: unknown): string {
  const text = typeof data === "string" ? data.replace(/^data:.*,|\s/g, "") : "";
  return /^[\w+/]+=*$/.test(text) ? text : "";
}

const IMAGE_TYPE = /^image\/(png|jpeg|webp|gif)$/;

function readImageType({ headers }: HttpResponse, address: string): string {
  const [, header = ""] = Object.entries(headers).find(([name]) => name.toLowerCase() === "content-type") ?? [];
  const type = (header.split(";")[0] ?? "").trim().toLowerCase().replace("/jpg", "/jpeg");
  if (IMAGE_TYPE.test(type)) return type;
  const extension = /\.(webp|jpe?g|gif)/i.exec(address)?.[1]?.toLowerCase() ?? "png";
  return `image/${extension.replace("jpg", "jpeg")}`;
}
