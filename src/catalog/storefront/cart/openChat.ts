import { isAndroidBrowser, isIosBrowser } from "../../../core/native/mobileBrowsers";
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";

/** A phone hands the address to WhatsApp, and would leave an empty window behind. */
export const leavesPageForChat = () => isQuorviNativeAndroid() || isAndroidBrowser() || isIosBrowser();

/** False where the browser opens no window, as some time after a tap. */
export function openChat(address: string): boolean {
  if (leavesPageForChat()) {
    location.assign(address);
    return true;
  }
  const chat = window.open(address, "_blank");
  if (chat) chat.opener = null;
  return chat !== null;
}
