import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";
import type { AccessFlags } from "../settings/accessFlags";
import type { TabId } from "../settings/tabIds";

/** What a notice leads to. */
export type NotificationTarget =
  | { opens: "update"; isBinary: boolean }
  | { opens: "sync-center" }
  | {
      opens: "tab";
      tab: TabId;
      /** A window of the administration. */
      adminPanel?: "marketplaces" | "authorizations" | "authHistory" | "profiles";
      asksForSupport?: true;
      asksForDebts?: true;
      orderId?: string;
      /** The buyer's order that opens in the inbox; empty for the inbox alone. */
      inboxOrderId?: string;
      productId?: string;
      /** The request to the administrators that has been answered. */
      requestId?: string;
      /** A conversation of the chats. */
      threadId?: string;
      /** The side menu stays as it is. */
      keepsMenu?: true;
    };

export interface NotificationAccess extends AccessFlags {
  /** The person signed in is one of Quorvi's makers. */
  isDeveloper: boolean;
  isChatEdition: boolean;
}

/** A notice as the rules read it. Words come from every version of the application and of the cloud's functions. */
interface Notice {
  open: string;
  type: string;
  panel: string;
  host: string;
  source: string;
  releaseType: string;
  /** The id of what the notice is about, such as an order. */
  entityId: string;
  requestId: string;
}

interface Rule {
  matches: (notice: Notice, access: NotificationAccess) => boolean;
  find: (notice: Notice, access: NotificationAccess) => NotificationTarget;
}

/**
 * The page to which a notice leads; undefined if it leads nowhere. A page that this profile may not open is named too:
 * there the person reads why.
 */
export function findNotificationTarget(request: Fields, access: NotificationAccess): NotificationTarget | undefined {
  const notice = readNotice(request);
  const find = (access: NotificationAccess) =>
    RULES.find(({ matches }) => matches(notice, access))?.find(notice, access);
  return find(access) ?? find({ ...access, ...EVERY_PAGE });
}

const EVERY_PAGE = {
  canOpenAdministration: true,
  canManageStoreSettings: true,
  canViewOrders: true,
  canViewResults: true,
  customOrdersEnabled: true,
  fiadosEnabled: true,
  inventoryEnabled: true,
  suppliersAvailable: true,
} satisfies Partial<AccessFlags>;

const openTab =
  (tab: TabId): Rule["find"] =>
  () => ({ opens: "tab", tab });

/** Opens a chat. If the staff have none among themselves, people write to Quorvi's support. */
const openChat = ({ entityId }: Notice, { internalChatAvailable }: NotificationAccess) =>
  internalChatAvailable
    ? ({ opens: "tab", tab: "internalChat", threadId: entityId || "general" } as const)
    : openSupport();

const openSupport = () => ({ opens: "tab", tab: "support", threadId: "support" }) as const;

const isSaleScreen = ({ open }: Notice) => open === "pos" || open === "ventas";
const isDeveloperSupport = ({ open, type }: Notice) =>
  open === "developer-support" || type === "support_message_received";
const isDecision = (type: string) => type === "authorization_approved" || type === "authorization_rejected";
const isFinance = ({ open, type }: Notice) => open === "finances" || open === "finanzas" || type === "finance";
const DEBT_PANELS = ["deudas", "debts", "finance-debts"];
const isAboutDebts = (notice: Notice) =>
  [...DEBT_PANELS, "finances-debts"].includes(notice.open) || (isFinance(notice) && DEBT_PANELS.includes(notice.panel));

/** The first that matches counts. One whose page the profile can't open leaves the notice to those after it. */
const RULES: Rule[] = [
  {
    matches: ({ open, type, source }) =>
      open === "app-update" ||
      source === "app-update" ||
      type === "app-release-live-update" ||
      type === "app-release-apk",
    find: ({ type, releaseType }) => ({
      opens: "update",
      isBinary: releaseType === "apk" || type === "app-release-apk",
    }),
  },
  { matches: isBuyersInbox, find: ({ entityId }) => ({ opens: "tab", tab: "pos", inboxOrderId: entityId }) },
  {
    matches: (notice, { isDeveloper }) => isDeveloper && isDeveloperSupport(notice),
    find: () => ({ opens: "tab", tab: "developer", asksForSupport: true }),
  },
  {
    matches: ({ open, panel }, { canOpenAdministration }) =>
      canOpenAdministration && open === "admin" && ["marketplaces", "canales", "mercadolibre"].includes(panel),
    find: () => ({ opens: "tab", tab: "admin", adminPanel: "marketplaces" }),
  },
  { matches: ({ open, type }) => open === "support" || type === "support", find: openSupport },
  {
    matches: ({ host, open, type }, { isChatEdition }) =>
      !isChatEdition && (host === "chat" || open === "chats" || type === "chat"),
    find: (notice, access) => ({ ...openChat(notice, access), keepsMenu: true }),
  },
  {
    matches: (_notice, { isChatEdition }) => isChatEdition,
    // The notice's icon opens the list.
    find: (notice, access) => ({ ...openChat(notice, access), threadId: notice.entityId }),
  },
  {
    matches: ({ open, type, source }, { canManageStoreSettings }) =>
      canManageStoreSettings &&
      (["authorizations", "authorization"].includes(open) ||
        type.includes("authorization") ||
        source === "authorizations"),
    find: ({ type }) => ({
      opens: "tab",
      tab: "admin",
      adminPanel: isDecision(type) ? "authHistory" : "authorizations",
    }),
  },
  // Somebody who had asked finds the answer where their customer waits.
  {
    matches: ({ type }) => isDecision(type),
    find: ({ requestId }, { restaurantMode, canCreateOrders }) => ({
      opens: "tab",
      tab: restaurantMode && !canCreateOrders ? "orders" : "pos",
      requestId,
    }),
  },
  {
    matches: ({ open }, { canOpenAdministration }) => canOpenAdministration && open === "admin",
    find: ({ panel }) => ({ opens: "tab", tab: "admin", ...(panel === "profiles" && { adminPanel: panel }) }),
  },
  {
    matches: ({ open, type, source }, { fiadosEnabled }) =>
      fiadosEnabled &&
      ([open, type, source].some((word) => ["fiado", "fiados", "layaway", "layaways"].includes(word)) ||
        /^(fiado|layaway)[_-]/.test(type)),
    find: openTab("fiados"),
  },
  {
    matches: ({ open, type, source }, { canViewOrders }) =>
      canViewOrders &&
      (["orders", "pedidos"].includes(open) ||
        ["order", "pedido"].includes(type) ||
        /^(order|shipping)[_-]/.test(type) ||
        ["orders", "shipping-99envios"].includes(source)),
    find: ({ entityId }) => ({ opens: "tab", tab: "orders", orderId: entityId }),
  },
  {
    matches: ({ open, type, source }, { canViewOrders, customOrdersEnabled }) =>
      canViewOrders &&
      customOrdersEnabled &&
      (["custom-order", "custom-orders", "customorders", "encargo", "encargos"].includes(open) ||
        /^custom[_-]order/.test(type) ||
        ["custom-order", "custom-orders", "customorders", "encargos"].includes(source)),
    find: openTab("customOrders"),
  },
  {
    matches: ({ open, type, source }, { inventoryEnabled }) =>
      inventoryEnabled &&
      (["inventory", "inventario"].includes(open) || /^inventory([_-]|$)/.test(type) || source === "inventory"),
    find: ({ entityId }) => ({ opens: "tab", tab: "inventory", productId: entityId }),
  },
  {
    matches: ({ open }, { suppliersAvailable }) => suppliersAvailable && ["suppliers", "proveedores"].includes(open),
    find: openTab("suppliers"),
  },
  {
    matches: (notice, { canViewResults }) => canViewResults && isAboutDebts(notice),
    find: () => ({ opens: "tab", tab: "finances", asksForDebts: true }),
  },
  { matches: (notice, { canViewResults }) => canViewResults && isFinance(notice), find: openTab("finances") },
  {
    matches: ({ open, type }) => open === "sync" || type === "sync" || type === "backup",
    find: () => ({ opens: "sync-center" }),
  },
  { matches: (notice) => isSaleScreen(notice) || ["cart", "carrito"].includes(notice.open), find: openTab("pos") },
];

/** Whether the notice is about what buyers have sent, which waits on the sale screen. */
function isBuyersInbox(notice: Notice): boolean {
  const { open, type, panel, source } = notice;
  return (
    open === "public-customer-form" ||
    type === "public_customer_form_received" ||
    source === "public-customer-form" ||
    (isSaleScreen(notice) &&
      (["order-created", "catalog-order-created"].includes(toWord(type)) ||
        ["catalog-inbox", "catalog-orders", "formularios"].includes(panel)))
  );
}

const toWord = (value: unknown) => toLowerText(value).replaceAll("_", "-");

/** The addresses know best what is meant, and after them the notice's own fields. */
function readNotice(request: Fields): Notice {
  const data = request.data ? toFields(request.data) : request;
  const addresses = [readQuery(request.url || data.url), readQuery(data.route || data.deeplink)];
  const readAddresses = (...names: string[]) => addresses.flatMap((query) => names.map((name) => query.get(name)));
  const pick = (...values: unknown[]) => toText(values.find((value) => toText(value) !== ""));
  const ids = ["threadId", "orderId", "layawayId", "productId"];
  return {
    open: toWord(pick(...readAddresses("open"), data.open, data.route, data.type, data.notificationType)),
    type: toLowerText(pick(...readAddresses("notificationType"), data.notificationType, data.eventType, data.type)),
    panel: toWord(pick(...readAddresses("panel", "section"), data.panel, data.section, data.target)),
    host: toLowerText(data.targetHost),
    source: toWord(data.sourceModule),
    releaseType: toWord(pick(...readAddresses("releaseType"), data.releaseType)),
    entityId: pick(...readAddresses(...ids), ...ids.map((name) => data[name]), data.entityId).trim(),
    requestId: toText(data.authorizationId),
  };
}

/** Anything that is no address counts as the home page. */
function readQuery(address: unknown): URLSearchParams {
  const { origin } = window.location;
  const text = toText(address);
  return URL.canParse(text, origin) ? new URL(text, origin).searchParams : new URLSearchParams();
}
