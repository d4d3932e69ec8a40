import { productAddress } from "../../core/settings/deploymentSettings";
import { decodePathSegment, parseAddress } from "../../core/settings/storeAddresses";
import { readProfileInviteSession } from "./profileInviteSession";

/**
 * The two ways in that don't need typing: a link to a store's team page, and a QR code from the administrator's screen.
 *
 *   /perfiles/<invitation>   or   ?profileInvite=<invitation>
 *   quorvi-profile-qr:<token>   or   ?profileQr=<token>
 */
const INVITE_PATH = "/perfiles/";
const INVITE_QUERY = "profileInvite";
const QR_QUERY = "profileQr";
const LONGEST_TOKEN = 96;

/** The invitation's id; empty when the page wasn't opened by an invitation. */
export function getInviteIdFromUrl(
  { pathname, search }: Pick<Location, "pathname" | "search"> = window.location,
): string {
  const segment = pathname.toLowerCase().startsWith(INVITE_PATH)
    ? pathname.slice(INVITE_PATH.length).split("/")[0]
    : undefined;
  return (
    segment === undefined ? (new URLSearchParams(search).get(INVITE_QUERY) ?? "") : decodePathSegment(segment)
  ).trim();
}

/** The invitation that this device works through: the address comes before what is stored. */
export function getCurrentInviteId(): string {
  return getInviteIdFromUrl() || (readProfileInviteSession()?.inviteId ?? "");
}

/** Puts the invitation into the address, so that a reload leads to the same store. */
export function showInviteInAddress(inviteId: string): void {
  const address = new URL(window.location.href);
  address.searchParams.set(INVITE_QUERY, inviteId);
  address.searchParams.delete(QR_QUERY);
  window.history.replaceState(window.history.state, "", address);
}

/** The device has left: a reload leads to the sign-in. */
export function removeInviteFromAddress(): void {
  if (!getInviteIdFromUrl()) return;
  const address = new URL(window.location.href);
  address.searchParams.delete(INVITE_QUERY);
  if (getInviteIdFromUrl(address)) address.pathname = "/login";
  window.history.replaceState(window.history.state, "", address);
}

/** The token in a scanned code, for the cloud; empty when it can't be one of ours. */
export function parseProfileQrToken(scannedText: string): string {
  const text = scannedText.trim();
  const inAddress = cleanToken(parseAddress(text, productAddress)?.searchParams.get(QR_QUERY) ?? "");
  const marked = /quorvi-profile-qr:([\w-]+)/i.exec(text) ?? /[?&]profileQr=([\w-]+)/i.exec(text);
  return inAddress || cleanToken(marked?.[1] ?? text);
}

function cleanToken(text: string): string {
  return text.replace(/[^\w-]/g, "").slice(0, LONGEST_TOKEN);
}
