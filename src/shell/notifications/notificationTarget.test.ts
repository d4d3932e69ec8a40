/*
 * Checks where notices lead, with one table row for each combination of notice and rights. The
 * rights aren't written by hand: describeAccess derives them through getAccessFlags from a store
 * and a profile, so a change to those rules can move results here too. Each row goes through
 * findNotificationTarget, and its whole target is compared.
 */
import { expect, test } from "vitest";
import { getAccessFlags } from "../settings/accessFlags";
import { findNotificationTarget, type NotificationAccess } from "./notificationTarget";

/**
 * Chat and credit are switched on here, so a row that needs them off passes its own store fields.
 * With internalChatEnabled false, for example, the notice for "chats" ends in the support
 * conversation.
 */
const STORE = { id: "s1", internalChatEnabled: true, fiadosEnabled: true };
const OWNER = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
const CASHIER = { id: "luz", storeId: "s1", name: "Luz", role: "sales", permissions: [] } as const;

/**
 * The given fields lie over STORE and OWNER. A profile counts as matrix admin unless it brings a
 * permissions key: {} gives true, and CASHIER, whose list is empty but present, gives false.
 */
const describeAccess = (store: object, profile: object): NotificationAccess => ({
  ...getAccessFlags({
    store: { ...STORE, ...store },
    profile: { ...OWNER, ...profile },
    isMatrixAdmin: !("permissions" in profile),
    hasInventoryRows: true,
    isOnline: true,
  }),
  isDeveloper: false,
  isChatEdition: false,
});

const access = describeAccess({}, {});
/**
 * CASHIER has no isOwner of its own, so without this override the value true would remain from
 * OWNER.
 */
const noRights = describeAccess({}, { ...CASHIER, isOwner: false });

/**
 * Details belong to the expected target, and toEqual also fails on a defined field that isn't
 * named. tab("admin") therefore demands that no adminPanel was chosen.
 */
const tab = (name: string, details = {}) => ({ opens: "tab", tab: name, ...details });

test.each<{ request: object; who?: Partial<NotificationAccess>; target: object | undefined }>([
  { request: { url: "/?open=orders&orderId=o1" }, target: tab("orders", { orderId: "o1" }) },
  { request: { url: "/?open=orders&orderId=o1" }, who: noRights, target: tab("orders", { orderId: "o1" }) },
  { request: { data: { type: "order_created", threadId: "o1" } }, target: tab("orders", { orderId: "o1" }) },
  { request: { data: { sourceModule: "shipping_99envios" } }, target: tab("orders", { orderId: "" }) },
  {
    request: { data: { route: "/?open=pos&panel=catalog_inbox", orderId: "o1" } },
    target: tab("pos", { inboxOrderId: "o1" }),
  },
  { request: { data: { type: "public_customer_form_received" } }, target: tab("pos", { inboxOrderId: "" }) },
  { request: { open: "chats", threadId: "t1" }, target: tab("internalChat", { threadId: "t1", keepsMenu: true }) },
  {
    request: { open: "chats" },
    who: describeAccess({ internalChatEnabled: false }, {}),
    target: tab("support", { threadId: "support", keepsMenu: true }),
  },
  {
    request: { targetHost: "chat" },
    who: { ...access, isChatEdition: true },
    target: tab("internalChat", { threadId: "" }),
  },
  {
    request: { url: "/?open=support&notificationType=support_message_received" },
    target: tab("support", { threadId: "support" }),
  },
  {
    request: { url: "/?open=support&notificationType=support_message_received" },
    who: { ...access, isDeveloper: true },
    target: tab("developer", { asksForSupport: true }),
  },
  { request: { url: "/?open=admin&panel=canales" }, target: tab("admin", { adminPanel: "marketplaces" }) },
  {
    request: { url: "/?open=admin", data: { type: "authorization_approved" } },
    target: tab("admin", { adminPanel: "authHistory" }),
  },
  {
    request: { url: "/?open=admin&notificationType=discount_authorization_requested" },
    target: tab("admin", { adminPanel: "authorizations" }),
  },
  { request: { url: "/?open=admin" }, who: noRights, target: tab("admin") },
  {
    request: { url: "/?open=admin&panel=profiles", data: { type: "profile_locked", sourceModule: "profiles" } },
    target: tab("admin", { adminPanel: "profiles" }),
  },
  {
    request: { type: "authorization_approved", open: "admin", authorizationId: "r1" },
    who: noRights,
    target: tab("pos", { requestId: "r1" }),
  },
  { request: { type: "layaway_due" }, target: tab("fiados") },
  { request: { type: "custom_order_created" }, target: tab("customOrders") },
  {
    request: { type: "custom_order_created" },
    who: describeAccess({ customOrdersEnabled: false }, {}),
    target: tab("customOrders"),
  },
  {
    request: { type: "inventory_low_stock_detected", threadId: "p1" },
    target: tab("inventory", { productId: "p1" }),
  },
  { request: { open: "proveedores" }, target: tab("suppliers") },
  { request: { open: "finances", panel: "deudas" }, target: tab("finances", { asksForDebts: true }) },
  { request: { open: "finances", panel: "ventas" }, target: tab("finances") },
  { request: { url: "/?open=sync" }, who: noRights, target: { opens: "sync-center" } },
  { request: { url: "/?open=carrito" }, who: noRights, target: tab("pos") },
  { request: { type: "app-release-apk" }, target: { opens: "update", isBinary: true } },
  { request: { open: "app_update", releaseType: "web" }, target: { opens: "update", isBinary: false } },
  { request: { url: "https://", data: { url: "/" } }, target: undefined },
])("$request leads to $target", ({ request, who = access, target }) => {
  // Rights from the row win over the full access, so a row may give only those that differ.
  expect(findNotificationTarget({ ...request }, { ...access, ...who })).toEqual(target);
});
