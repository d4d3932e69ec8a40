/*
 * Turns a notice into a target and carries it out: a page with what it should show, an update, or
 * the sync center. Following a notice and checking beforehand whether it can be followed both
 * start from findTarget, which reads the session and the open store at the moment of the call.
 * What a page should show is handed to openTab along with the tab, and the requests after that are
 * made only if openTab has agreed.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { isDeveloperEmail } from "../../core/rules/profiles";
import { isChatIsolated } from "../../core/settings/edition";
import { openTab } from "../actions/selectTab";
import { adminPanelRequest, developerSupportRequest, requestScreen } from "../settings/screenRequests";
import { mayOpenTab } from "../settings/tabAccess";
import { setIsMobileMenuOpen, useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { askForDebts, type Requests } from "../state/requests";
import { useSession } from "../state/session";
import { mayOpenPending, openSyncCenter } from "../sync/syncCenter";
import { findNotificationTarget, type NotificationTarget } from "./notificationTarget";
import { findAnswerDialog } from "./requestAnswers";

/** Opens what a notice is about, in the open store, or says who can. One that leads nowhere is passed over. */
export function navigateFromNotification(request: Fields): void {
  const target = findTarget(request);
  if (target?.opens === "tab") openPage(target);
  if (!target || target.opens === "tab") return;
  // Pages have returned by now, so this marks only the update and the sync center as navigation.
  useNavigation.setState({ hasUserNavigated: true });
  if (target.opens === "update") {
    void startUpdate(target.isBinary);
    return;
  }
  openSyncCenter();
  setIsMobileMenuOpen(false);
}

/** Whether somebody who follows it now arrives. */
export function mayFollowNotification(request: Fields): boolean {
  const target = findTarget(request);
  if (target?.opens === "tab") return mayOpenTab(target.tab, readAccess());
  // An update needs no right, while the sync center depends on mayOpenPending. Without a target
  // each comparison fails and the answer is false.
  return target?.opens === "update" || (target?.opens === "sync-center" && mayOpenPending());
}

function findTarget(request: Fields): NotificationTarget | undefined {
  const isDeveloper = isDeveloperEmail(useSession.getState().authUser?.email);
  return findNotificationTarget(request, { ...readAccess(), isDeveloper, isChatEdition: isChatIsolated() });
}

const readAccess = () => useOpenStore.getState().flags;

async function startUpdate(isBinary: boolean): Promise<void> {
  if (isBinary) await (await import("../updates/binaryUpdate")).startBinaryUpdate();
  else await (await import("../updates/runAppUpdate")).runAppUpdate();
}

async function openOnBoard(orderId: string): Promise<void> {
  await (await import("../actions/openRestaurantOrder")).openRestaurantOrder({ orderId });
}

/** A page that isn't open yet finds there what it is to show. */
function openPage(target: Extract<NotificationTarget, { opens: "tab" }>): void {
  const { tab, orderId, inboxOrderId, productId, requestId, threadId } = target;
  // Only an order with an id goes to the restaurant's own opening. With an empty id the page opens
  // through openTab, as in any other store.
  if (tab === "orders" && orderId && readAccess().restaurantMode) {
    void openOnBoard(orderId);
    return;
  }
  const nonce = Date.now();
  const requests: Partial<Requests> = {};
  if (orderId) requests.restoreOrderDetail = { id: orderId, orderId, notificationOpen: true, restoreNonce: nonce };
  // An empty id still asks for the inbox itself, hence the comparison with undefined. For the
  // other ids empty means no request, so the page opens without a detail.
  if (inboxOrderId !== undefined) requests.catalogInboxOpenRequest = { nonce, orderId: inboxOrderId };
  if (productId) requests.initialViewProductId = productId;
  if (requestId) requests.tillDialog = findAnswerDialog(requestId);
  if (threadId) requests.openConversation = { nonce, threadId };
  // Has to be read before openTab runs, because keepsMenu puts this earlier value back afterwards.
  const { isMobileMenuOpen } = useNavigation.getState();
  // A refused tab ends it here: the requests below would otherwise wait for a page that hasn't
  // opened.
  if (!openTab(tab, requests)) return;
  if (target.keepsMenu) setIsMobileMenuOpen(isMobileMenuOpen);
  if (target.asksForDebts) askForDebts();
  if (target.adminPanel) requestScreen(adminPanelRequest, target.adminPanel);
  if (target.asksForSupport) requestScreen(developerSupportRequest);
}
