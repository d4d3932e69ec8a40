/** Leaves the application as it is, where the browser allows that. */
export function openInNewWindow(address: string): void {
  const page = window.open(address, "_blank");
  if (page) page.opener = null;
  else window.location.assign(address);
}
