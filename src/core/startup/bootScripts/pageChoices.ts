import { asksForApplication } from "../../settings/applicationQuery";
import { marketingHosts, productDomain } from "../../settings/deploymentSettings";

/**
 * What the page decides before its first frame, from the address alone. These rules run as inline scripts, so they
 * import nothing but settings.
 */
export interface PageAddress {
  hostname: string;
  pathname: string;
  search: string;
  origin?: string;
  isInstalled?: boolean;
}

interface BootTheme {
  background: string;
  isDark: boolean;
}

const LIGHT: BootTheme = { background: "#ffffff", isDark: false };
const MARKETING: BootTheme = { background: "#07090d", isDark: true };

/** Below this brightness, of 255, a ground counts as dark. */
const DARK_LUMA = 80;

export function isChatEdition({ hostname, search }: PageAddress): boolean {
  return hostname.split(".").includes("quorvichat") || new URLSearchParams(search).get("source") === "chat_pwa";
}

/** Catalogs bring a manifest of their own, and nobody installs the marketing pages. The application can open at their address. */
export function chooseManifest(address: PageAddress): string | undefined {
  if (isStoreSubdomain(address) || isBelow(address, ["catalog", "catalogo", "tienda"])) return undefined;
  if (isChatEdition(address)) return "/manifest-chats.webmanifest";
  const isPageForVisitors = isMarketingAddress(address) && !asksForApplication(address.search);
  return isPageForVisitors ? undefined : "/manifest.webmanifest";
}

/** The ground of the first frame: the one that the page will have. */
export function chooseBootTheme(address: PageAddress, storedTheme: string | null): BootTheme {
  if (showsMarketingPage(address)) return MARKETING;
  if (isStoreSubdomain(address) || isBelow(address, ["catalog", "catalogo", "cliente", "tienda"])) return LIGHT;
  return readStoredTheme(storedTheme);
}

/** Whether somebody is clearly opening the shop's own application. */
export function opensStaffApplication(address: PageAddress): boolean {
  const isOwnDevice = isAndroidShell(address) || Boolean(address.isInstalled);
  return isOwnDevice || asksForApplication(address.search) || isBelow(address, ["login"]);
}

function showsMarketingPage(address: PageAddress): boolean {
  if (!isMarketingAddress(address) || isAndroidShell(address)) return false;
  return isBelow(address, ["privacidad"]) || !opensStaffApplication(address);
}

function isMarketingAddress({ hostname, pathname }: PageAddress): boolean {
  return marketingHosts.includes(hostname) && /^\/(privacidad\/?)?$/i.test(pathname);
}

function isAndroidShell({ origin }: PageAddress): boolean {
  return origin === "https://localhost";
}

/** Here the `www` host counts as a store too. */
function isStoreSubdomain({ hostname }: PageAddress): boolean {
  const label = hostname.endsWith(`.${productDomain}`) ? hostname.slice(0, -productDomain.length - 1) : "";
  return /^[a-z\d]([a-z\d-]{0,61}[a-z\d])?$/i.test(label);
}

function isBelow({ pathname }: PageAddress, segments: string[]): boolean {
  return segments.includes(pathname.split("/")[1]?.toLowerCase() ?? "");
}

function readStoredTheme(storedTheme: string | null): BootTheme {
  try {
    const { background, darkMode } = JSON.parse(storedTheme ?? "{}") as { background?: unknown; darkMode?: unknown };
    const isColour = typeof background === "string" && /^#[\da-f]{6}$/i.test(background);
    const ground = isColour ? background : LIGHT.background;
    return { background: ground, isDark: darkMode === true || getLuma(ground) < DARK_LUMA };
  } catch {
    return LIGHT;
  }
}

function getLuma(colour: string): number {
  const channel = (position: number) => Number.parseInt(colour.slice(position, position + 2), 16);
  return (299 * channel(1) + 587 * channel(3) + 114 * channel(5)) / 1000;
}
