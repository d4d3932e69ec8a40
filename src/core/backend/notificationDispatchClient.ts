/*
 * Turns a request into a cleaned payload, checks that it names an event, a store, an actor and at
 * least one recipient, and passes it to the cloud function of its module. Every module shares the
 * same dispatch steps and differs only in the function's name. What happens after the checks is
 * also reported through onDispatchResult, with counts and a redacted reason, while the caller gets
 * a plain result even when the call fails.
 */
import { type CallableClientSettings, type CallableFailure, createFunctionCaller } from "./callableClient";
import {
  buildNotificationDispatchPayload,
  type NotificationDispatchPayload,
  redactDispatchText,
} from "./notificationPayload";

/** Asks the cloud to notify the staff of a store. */
export const notificationDispatchCallableNames = Object.freeze({
  support: "notificationDispatchSupport",
  chat: "notificationDispatchChat",
  authorization: "notificationDispatchAuthorization",
  inventory: "notificationDispatchInventory",
  orders: "notificationDispatchOrders",
  customOrders: "notificationDispatchCustomOrders",
  shipping: "notificationDispatchShipping",
});

/**
 * Adding a key to the names above also demands a matching method in the returned client, because
 * the client's type is derived from these keys.
 */
type DispatchModule = keyof typeof notificationDispatchCallableNames;

interface NotificationDispatchResult {
  ok?: boolean;
  /** True if nothing was sent, for the reason given. */
  skipped?: boolean;
  reason?: string;
  /** How many devices are registered for the people concerned. */
  tokenCount?: number;
}

interface DispatchReport {
  eventType: string;
  sourceModule: string;
  recipientCount: number;
  tokenCount: number;
  skippedReason: string;
}

interface DispatchSettings extends CallableClientSettings {
  onDispatchResult?: (report: DispatchReport) => void;
}

type Dispatch = (request: Partial<NotificationDispatchPayload>) => Promise<NotificationDispatchResult>;

/**
 * Capitalize builds the method names from the keys: "customOrders" becomes dispatchCustomOrders.
 */
type NotificationDispatchClient = Record<`dispatch${Capitalize<DispatchModule>}`, Dispatch> & {
  callableNames: typeof notificationDispatchCallableNames;
};

/** Tells others what somebody did. That counts whether or not they hear of it, so no dispatch ever rejects. */
export function createNotificationDispatchClient(settings: DispatchSettings): NotificationDispatchClient {
  const callFunction = createFunctionCaller(settings, { unreachable: "dispatch-failed" });
  // Both settings are needed for a call. With either one missing, valid requests are answered as
  // skipped and no call is tried.
  const isConnected = Boolean(settings.functionsInstance && settings.callableFactory);

  const dispatchTo =
    (module: DispatchModule): Dispatch =>
    async (request) => {
      const payload = buildNotificationDispatchPayload(request);
      const { eventType, sourceModule, storeId, actorUserId, targetUserIds, targetProfileIds } = payload;
      // The check reads the cleaned payload, so an id made up only of characters that cleaning
      // removes counts as missing. Nothing is reported for this or for a request without
      // recipients.
      if (!eventType || !storeId || !actorUserId) return skip("missing-required-fields");
      // Profiles count only when no user is named: three users and five profiles make 3, not 8.
      // Repeated ids are already gone.
      const recipientCount = targetUserIds.length || targetProfileIds.length;
      if (recipientCount === 0) return skip("no-recipient");

      const report = (tokenCount: number, skippedReason: string) =>
        settings.onDispatchResult?.({ eventType, sourceModule, recipientCount, tokenCount, skippedReason });
      try {
        const result = isConnected
          ? await callFunction<NotificationDispatchResult>(notificationDispatchCallableNames[module], payload)
          : skip("functions-unavailable");
        // A skipped answer without a reason is reported as "skipped", because an empty reason
        // stands for a dispatch that wasn't skipped.
        report(result.tokenCount ?? 0, result.skipped ? result.reason || "skipped" : "");
        return result;
      } catch (error) {
        const { code, message } = error as CallableFailure;
        // The code is preferred to the message, and either is stripped of credentials and cut to
        // 120 characters before it reaches the report. The caller only sees "dispatch-failed".
        report(0, redactDispatchText(code || message, 120) || "dispatch-failed");
        return { ok: false, skipped: false, reason: "dispatch-failed" };
      }
    };

  return {
    dispatchSupport: dispatchTo("support"),
    dispatchChat: dispatchTo("chat"),
    dispatchAuthorization: dispatchTo("authorization"),
    dispatchInventory: dispatchTo("inventory"),
    dispatchOrders: dispatchTo("orders"),
    dispatchCustomOrders: dispatchTo("customOrders"),
    dispatchShipping: dispatchTo("shipping"),
    callableNames: notificationDispatchCallableNames,
  };
}

const skip = (reason: string): NotificationDispatchResult => ({ ok: false, skipped: true, reason });
