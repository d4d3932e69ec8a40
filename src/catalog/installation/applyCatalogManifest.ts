/*
 * Points the page's manifest link, application name and icons to a store's catalog, and hands back
 * a function that undoes it. Each change goes through a helper that first notes the attributes it
 * will overwrite, so undoing means writing the notes back. As a call notes whatever state it
 * finds, overlapping calls have to be undone in reverse order. A rounded icon is drawn meanwhile
 * and replaces the plain one if the catalog is still shown.
 */
import { toFields } from "../../core/rules/cloudValues";
import { buildPublicCatalogManifest, getDefaultManifestHref, getStoreSubdomainManifestUrl } from "./catalogManifest";
import { createRoundedIconDataUrl } from "./roundedIcon";

/**
 * Makes the page installable as the store's own application, with the store's icon. Returns the function that restores
 * the previous state.
 */
export function applyPublicCatalogManifest({
  catalog: shown,
  routePath = location.pathname,
}: ShownCatalog): () => void {
  const catalog = toFields(shown);
  const manifest = buildPublicCatalogManifest({ catalog, routePath, origin: location.origin });
  const ownAddress = getStoreSubdomainManifestUrl(catalog);
  const content = new Blob([JSON.stringify(manifest)], { type: "application/manifest+json" });
  // On the store's own host this is a versioned address; elsewhere ownAddress is empty and the
  // manifest is served from memory through a blob address.
  const address = ownAddress || URL.createObjectURL(content);
  const icon = manifest.icons[0]?.src ?? "";

  const manifestLink = document.querySelector('link[rel="manifest"]') ?? addToHead("link", { rel: "manifest" });
  const restoreManifest = changeAttributes(manifestLink, { href: address, "data-public-catalog-manifest": "true" });
  const restoreName = changeOrAdd("meta", "name", "application-name", { content: manifest.name });
  // The type is removed because the new icon may have another format than the old one declared.
  // Naming it here also gets its old value noted, so the later change to image/png is undone as
  // well.
  const iconChange = { href: icon, type: null, "data-public-catalog-favicon": "true" };
  const restoreIcons = changeOrAdd("link", "rel", "icon", iconChange);
  // Has to come after the icons are marked. The touch icon isn't marked, so it keeps the plain
  // picture.
  const icons = document.querySelectorAll("[data-public-catalog-favicon]");
  const touchIcon = document.querySelector('link[rel="apple-touch-icon"]');
  const restoreTouchIcon = touchIcon && changeAttributes(touchIcon, { href: icon, type: null });

  // Drawing may end after the catalog was left; without this flag, it would overwrite the icons
  // just restored.
  let isShown = true;
  createRoundedIconDataUrl({ source: icon }).then(
    (href) => {
      if (isShown && href) for (const link of icons) setAttributes(link, { href, type: "image/png" });
    },
    // A logo that can't be drawn is used as it is.
    () => {},
  );
  return () => {
    isShown = false;
    // Does nothing if the address is the one on the store's own host, as that isn't a blob
    // address.
    URL.revokeObjectURL(address);
    restoreManifest();
    // A link that was added above had no address before, so restoring leaves it empty. It stays in
    // the page and gets the site's default manifest.
    if (!manifestLink.getAttribute("href")) setAttributes(manifestLink, { href: getDefaultManifestHref() });
    restoreName();
    restoreIcons();
    restoreTouchIcon?.();
  };
}

interface ShownCatalog {
  catalog: object;
  /** The path of the catalog's home. */
  routePath?: string;
}

/** The values of attributes. Null removes an attribute. */
type Attributes = Record<string, string | null>;

/** Changes all elements of this kind, or adds one if there is none. The returned function undoes that. */
function changeOrAdd(tag: string, attribute: string, kind: string, changes: Attributes): () => void {
  // The operator ~= compares whole words: "icon" finds rel="shortcut icon" but not
  // rel="apple-touch-icon".
  const found = [...document.head.querySelectorAll(`${tag}[${attribute}~="${kind}"]`)];
  const added = found.length ? [] : [addToHead(tag, { [attribute]: kind })];
  const restorations = [...found, ...added].map((element) => changeAttributes(element, changes));
  return () => {
    for (const restore of restorations) restore();
    for (const element of added) element.remove();
  };
}

function addToHead(tag: string, attributes: Attributes): Element {
  const element = document.createElement(tag);
  setAttributes(element, attributes);
  document.head.append(element);
  return element;
}

function changeAttributes(element: Element, changes: Attributes): () => void {
  // An attribute that is missing is noted as null, which setAttributes later takes as an order to
  // remove it. So an icon without a type has none again after the undoing. The notes must be taken
  // before the change.
  const before = Object.fromEntries(Object.keys(changes).map((name) => [name, element.getAttribute(name)]));
  setAttributes(element, changes);
  return () => setAttributes(element, before);
}

function setAttributes(element: Element, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null) element.removeAttribute(name);
    else element.setAttribute(name, value);
  }
}
