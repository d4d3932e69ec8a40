import type { Fields } from "../../core/rules/cloudValues";
import { isDeveloperEmail } from "../../core/rules/profiles";
import { isChatIsolated } from "../../core/settings/edition";
import { adminPanelRequest, developerSupportRequest, requestScreen } from "../settings/screenRequests";
import { useCollections } from "../state/collections";
import { getCurrentAccess } from "../state/currentAccess";
import { useNavigation } from "../state/navigation";
import { askForDebts, useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { openSyncCenter } from "../sync/syncCenter";
import { findNotificationTarget, type NotificationTarget } from "./notificationTarget";

/** Opens what a notice is about, in the open store. False when it leads nowhere, or to what this profile may not see. */
export function navigateFromNotification(request: Fields): boolean {
  const session = useSession.getState();
  const access = getCurrentAccess(session, useCollections.getState());
  const isDeveloper = isDeveloperEmail(session.authUser?.email);
  const target = findNotificationTarget(request, { ...access, isDeveloper, isChatEdition: isChatIsolated() });
  if (!target) return false;
  useNavigation.setState({ hasUserNavigated: true });
  if (target.opens === "update") {
    void startUpdate(target.isBinary);
    return true;
  }
  if (target.opens !== "tab") openSyncCenter();
  else if (access.restaurantMode && target.tab === "orders" && target.orderId) void openOnBoard(target.orderId);
  else openTab(target);
  if (!("keepsMenu" in target)) useNavigation.setState({ isMobileMenuOpen: false });
  return true;
}

async function startUpdate(isBinary: boolean): Promise<void> {
  if (isBinary) await (await import("../updates/binaryUpdate")).startBinaryUpdate();
  else await (await import("../updates/runAppUpdate")).runAppUpdate();
}

async function openOnBoard(orderId: string): Promise<void> {
  await (await import("../actions/openRestaurantOrder")).openRestaurantOrder({ orderId });
}

/** A page that isn't open yet finds there what it is to show. */
function openTab({
  tab,
  orderId,
  inboxOrderId,
  productId,
  threadId,
  ...screen
}: Extract<NotificationTarget, { opens: "tab" }>): void {
  if (orderId) {
    const restoreOrderDetail = { id: orderId, orderId, notificationOpen: true, restoreNonce: Date.now() };
    useRequests.setState({ restoreOrderDetail });
  }
  if (inboxOrderId !== undefined) {
    useRequests.setState({ catalogInboxOpenRequest: { nonce: Date.now(), orderId: inboxOrderId } });
  }
  if (productId) useRequests.setState({ initialViewProductId: productId });
  if (threadId) useRequests.setState({ openConversation: { nonce: Date.now(), threadId } });
  if (screen.asksForDebts) askForDebts();
  useNavigation.setState({ activeTab: tab });
  if (screen.adminPanel) requestScreen(adminPanelRequest, screen.adminPanel);
  if (screen.asksForSupport) requestScreen(developerSupportRequest);
}
