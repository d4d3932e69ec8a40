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
