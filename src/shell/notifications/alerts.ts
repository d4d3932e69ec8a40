import { useEffect, useEffectEvent, useRef } from "react";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { Fields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { playNotificationChime } from "../../core/runtime/sounds";
import { showSystemNotification } from "../../core/runtime/systemNotices";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import { LOCAL_NOTIFICATION_CREATED_EVENT, type LocalNotification } from "../../notifications/localNotices";
import { getLocalNotificationEvent } from "../../notifications/noticeEvents";
import { type ForegroundPushNotice, subscribeForegroundPushNotices } from "../../notifications/push/foregroundNotices";
import type { Notification } from "../../ui/feedback/notification";
import { openTab } from "../actions/selectTab";
import { countAdminRequests } from "../layout/pendingWork";
import { showNews } from "../services/notices";
import type { TabId } from "../settings/tabIds";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { mayFollowNotification, navigateFromNotification } from "./navigateFromNotification";
import { wasAnswerTold } from "./requestAnswers";
import { wasAskedHere } from "./teamNotices";
import { useUnreadChats } from "./unreadChats";

/** Tells whoever works here what the others, and the device itself, have to say: a banner, a sound, a notice of the system. */
export function useShellAlerts(): void {
  useLocalNotices();
  useForegroundPushes();
  useChatAlerts();
  usePendingApprovals();
}

const BANNER_TYPES: Partial<Record<string, Notification["type"]>> = { critical: "error", warning: "warning" };

function useLocalNotices(): void {
  useEffect(() => {
    const tell = (event: Event) => {
      const { title, body, priority, deeplink } = (event as CustomEvent<LocalNotification>).detail;
      if (!title) return;
      const action = deeplink ? offerToOpen({ url: deeplink, route: deeplink }) : undefined;
      showNews(`${title}: ${body || "Aviso local de Quorvi."}`, BANNER_TYPES[priority] ?? "success", action);
    };
    window.addEventListener(LOCAL_NOTIFICATION_CREATED_EVENT, tell);
    return () => window.removeEventListener(LOCAL_NOTIFICATION_CREATED_EVENT, tell);
  }, []);
}

function useForegroundPushes(): void {
  const uid = useSession(({ authUser }) => authUser?.uid);
  useEffect(() => {
    if (!uid) return;
    const subscription = subscribeForegroundPushNotices(tellPush).catch(() => () => {});
    return () => void subscription.then((unsubscribe) => unsubscribe());
  }, [uid]);
}

const CHAT_TABS: TabId[] = ["internalChat", "support"];

/** Whoever sits before the chats sees each message come: a sound is enough there. */
const readsChats = (): boolean => CHAT_TABS.includes(useNavigation.getState().activeTab) && document.hasFocus();

/** The open chats don't show another store's messages, and on a locked till nobody sees them. */
const isReadInChats = ({ type, data }: ForegroundPushNotice): boolean =>
  ["chat", "support"].includes(getLocalNotificationEvent(type)?.category ?? "") && canFollowNow(data) && readsChats();

function tellPush(push: ForegroundPushNotice): void {
  const { type, title, body, data } = push;
  if (wasAnswerTold(data.authorizationId) || wasAskedHere(push) || isReadInChats(push)) return;
  if (type === "shipping_preguide_created" && isQuorviNativeAndroid()) {
    const route = firstText(data.route) || "/?open=orders";
    void showSystemNotification(title, { body, data: { ...data, route, url: firstText(data.url, route) } });
  }
  showNews(`${title}: ${body}`, "success", offerToOpen(data));
}

/**
 * A button that opens what the notice is about. If that concerns another store, it waits until that one is open, and on
 * a locked till until a profile is open. Undefined if the person may not open the page.
 */
function offerToOpen(data: Fields): Notification["action"] {
  if (canFollowNow(data) && !mayFollowNotification({ data })) return undefined;
  const open = () => (canFollowNow(data) ? navigateFromNotification({ data }) : queueNotificationNavigation({ data }));
  return { label: "Abrir", onClick: open };
}

/** Whether a notice with these data is about the open store, and somebody's profile is open in it. */
function canFollowNow({ storeId }: Fields): boolean {
  const session = useSession.getState();
  const isHere = ["", getActiveStoreId(session)].includes(toText(storeId));
  return isHere && getEffectiveProfile(session, useCollections.getState()) !== null;
}

function useChatAlerts(): void {
  const { profile, flags } = useOpenStore();
  const { all: count } = useUnreadChats();
  const alert: RisingAlert = {
    text: "Tienes mensajes pendientes por leer.",
    systemTitle: "Quorvi: mensaje nuevo",
    tag: "quorvi-chat",
    url: "/?open=chats",
    tab: flags.internalChatAvailable ? "internalChat" : "support",
    quietTabs: CHAT_TABS,
    isSeen: readsChats,
  };
  // On a locked till, nobody has read anything.
  useAlertOnRise(count, profile && alert);
}

function usePendingApprovals(): void {
  const { store, profile, flags } = useOpenStore();
  const count = useCollections((collections) => countAdminRequests(collections, store?.id ?? "", profile?.id));
  const alert: RisingAlert = {
    text: "Hay una solicitud administrativa por revisar.",
    systemTitle: "Quorvi: autorización pendiente",
    tag: "quorvi-admin",
    url: "/?open=admin",
    tab: "admin",
    quietTabs: ["admin"],
  };
  useAlertOnRise(count, flags.canManageStoreSettings ? alert : null);
}

interface RisingAlert {
  text: string;
  systemTitle: string;
  /** A newer notice of the system takes the place of the older one. */
  tag: string;
  url: string;
  tab: TabId;
  /** On these pages no banner is needed: the person sees it anyway. */
  quietTabs: TabId[];
  /** Whether the person has it before them, so that the system needn't tell it either. */
  isSeen?: () => boolean;
}

/**
 * Alerts once for everything that comes together. What was there at the start isn't announced. If something comes while
 * nobody is there whom it concerns, the next such person is told.
 */
function useAlertOnRise(count: number, alert: RisingAlert | null): void {
  const lastCount = useRef(count);
  const tell = useEffectEvent(() => alert && tellRise(alert));
  const isConcerned = alert !== null;
  useEffect(() => {
    if (!isConcerned) return;
    if (count > lastCount.current) tell();
    lastCount.current = count;
  }, [count, isConcerned]);
}

function tellRise({ text, systemTitle, tag, url, tab, quietTabs, isSeen }: RisingAlert): void {
  playNotificationChime();
  if (isSeen?.()) return;
  if (!quietTabs.includes(useNavigation.getState().activeTab)) {
    showNews(text, "success", { label: "Abrir", onClick: () => openTab(tab) });
  }
  void showSystemNotification(systemTitle, { body: text, tag, renotify: true, data: { url } });
}
