/*
 * Links the web manifest that suits the page's address, if there is one, and gives the chat
 * edition its own icons.
 */
import { chooseManifest, isChatEdition } from "./pageChoices";
import { readAddress } from "./readAddress";

const address = readAddress();

const manifest = chooseManifest(address);
if (manifest) {
  const link = document.createElement("link");
  link.rel = "manifest";
  link.href = manifest;
  document.head.append(link);
}

if (isChatEdition(address)) {
  for (const icon of document.querySelectorAll<HTMLLinkElement>('link[rel="icon"], link[rel="alternate icon"]')) {
    // The type changes with the address, since the replaced icon may have had another format.
    icon.type = "image/png";
    icon.href = "/chat-favicon-64-v5.png";
  }
  for (const icon of document.querySelectorAll<HTMLLinkElement>('link[rel="apple-touch-icon"]')) {
    icon.href = "/chat-icon-192-v5.png";
  }
}
