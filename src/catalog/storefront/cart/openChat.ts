import { isAndroidBrowser, isIosBrowser } from "../../../core/native/mobileBrowsers";
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { openNewWindow } from "../../../ui/openInNewWindow";

/** Returns true on phones, which hand the address to WhatsApp. A new window would be left empty there. */
export const leavesPageForChat = () => isQuorviNativeAndroid() || isAndroidBrowser() || isIosBrowser();

/** Opens the chat. Returns false if the browser blocks the new window, as it does some time after a tap. */
export function openChat(address: string): boolean {
  if (leavesPageForChat()) {
    location.assign(address);
    return true;
  }
  return openNewWindow(address);
}
