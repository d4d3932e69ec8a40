import { isWebAddress } from "../core/native/fileContents";

/** False where the browser blocks the window: some do a while after the press, Safari as soon as the page waited for anything. */
export function openNewWindow(address: string): boolean {
  const page = window.open(address, "_blank");
  if (page) page.opener = null;
  return Boolean(page);
}

/** Leaves the application as it is, where the browser allows that. */
export function openInNewWindow(address: string): void {
  if (!openNewWindow(address)) window.location.assign(address);
}

/** Opens an address without telling that site where the person came from. */
export function openWithoutReferrer(address: string): void {
  const link = document.createElement("a");
  Object.assign(link, { href: address, target: "_blank", rel: "noopener noreferrer" }).click();
}

/**
 * Opens a window for an address that isn't known yet, since browsers open none once the tap is over. Call the result
 * with the address; the window closes if that isn't a web address.
 */
export function openWindowInAdvance(): (address: string) => void {
  const page = window.open("", "_blank");
  if (page) page.opener = null;
  return (address) => {
    if (!isWebAddress(address)) page?.close();
    else if (page) page.location.replace(address);
    // The Android shell has no other windows: it hands such links to the browser.
    else openWithoutReferrer(address);
  };
}
