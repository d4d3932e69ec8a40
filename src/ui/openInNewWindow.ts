import { isWebAddress } from "../core/native/fileContents";

/** Leaves the application as it is, where the browser allows that. */
export function openInNewWindow(address: string): void {
  const page = window.open(address, "_blank");
  if (page) page.opener = null;
  else window.location.assign(address);
}

/** The same, without telling there where somebody came from. */
export function openWithoutReferrer(address: string): void {
  const link = document.createElement("a");
  Object.assign(link, { href: address, target: "_blank", rel: "noopener noreferrer" }).click();
}

/**
 * For an address that is still to come: once the tap is over, browsers open no window. The answer takes the address; the
 * window closes again where there is none on the web.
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
