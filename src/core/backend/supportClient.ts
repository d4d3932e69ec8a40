/*
 * Connects the app to support's cloud functions and works out what an action changes in a thread.
 * A call passes through three layers: createFunctionCaller makes it and words its failures,
 * callInTime limits how long it may take, and createMethods offers it under the typed methods of
 * KnownMethods. The patch builder stands apart from the client and calls no cloud function: it
 * returns the fields for the inbox's own copy. After a failed call, isRefusedForGood tells from
 * the error's code whether sending the same thing again is pointless.
 */
import { toFields } from "../rules/cloudValues";
import { toText, toValidDate } from "../rules/text";
import { withTimeout } from "../runtime/timeLimits";
import {
  type CallableClient,
  type CallableClientSettings,
  type CallFunction,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";

/** The chat between a store and Quorvi's support. */
const SupportThreadStatus = Object.freeze({
  NEW: "new",
  OPEN: "open",
  WAITING_STORE: "waiting_store",
  WAITING_SUPPORT: "waiting_support",
  RESOLVED: "resolved",
  BOT_PENDING: "bot_pending",
  BOT_ANSWERED: "bot_answered",
  ESCALATED: "escalated_to_developer",
  DEVELOPER_HANDLING: "developer_handling",
  ARCHIVED: "archived",
});

const UNREACHABLE = "No pudimos conectar con soporte. Intenta de nuevo en un momento.";
const ANSWER_LIMIT_MS = 15_000;
const RETENTION_MONTHS = 3;

/**
 * The keys are the method names that callers of the client see, the values the names of the cloud
 * functions. SupportClient takes its keys from here, so a method needs an entry both here and in
 * KnownMethods.
 */
const callableNames = {
  listThreads: "supportListThreads",
  listMessages: "supportListMessages",
  sendMessage: "supportSendMessage",
  changeMessages: "supportChangeMessages",
  updateThreadAction: "supportUpdateThreadAction",
};

interface SupportThreadKey {
  ownerUid: string;
  threadId: string;
  storeId: string;
}

export type SupportThreadAction = "read" | "preserve" | "unpreserve" | "resolve" | "archive" | "escalate";

/** Threads and messages are the chat's own records. The store's side says which profile writes or reads. */
interface KnownMethods {
  listThreads<Thread>(page: { limit: number; legacyFallback: boolean }): Promise<{ threads?: Thread[] }>;
  listMessages<Message>(
    thread: SupportThreadKey & { globalThreadId?: string; profileId?: string; limit?: number; knownUpdatedAt?: string },
  ): Promise<{ messages?: Message[]; updatedAt?: string }>;
  sendMessage(message: SupportThreadKey & { message: object; profileId?: string }): Promise<unknown>;
  /** The change is what one person has done, and the answer the whole conversation. */
  changeMessages<Chat>(change: SupportThreadKey & { change: object }): Promise<{ chat: Chat }>;
  updateThreadAction(change: SupportThreadKey & { action: SupportThreadAction }): Promise<unknown>;
}

type SupportClient = CallableClient<keyof typeof callableNames, KnownMethods>;

export function createSupportClient(settings: CallableClientSettings): SupportClient {
  const callFunction = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    // Goes by the words of the message, in upper or lower case. Technical ones are replaced by a
    // sentence for the person, with the original kept as the cause; other failures pass unchanged,
    // so their own text can be shown.
    describeFailure: (failure) =>
      /permission|unauthenticated|functions|httpscallable|internal/i.test(failure.message)
        ? createFailure(UNREACHABLE, { cause: failure })
        : failure,
  });
  const callInTime: CallFunction = (name, payload) => {
    // Carries a code as well as the sentence. That code isn't among REFUSALS, so a call that ran
    // out of time still counts as worth another try.
    const tooLate = createFailure(UNREACHABLE, { code: "functions/deadline-exceeded" });
    return withTimeout(callFunction(name, payload), ANSWER_LIMIT_MS, tooLate);
  };
  return createMethods(callableNames, callInTime);
}

const REFUSALS = ["functions/failed-precondition", "functions/invalid-argument"];

/** The message itself is at fault, such as a file that doesn't fit: sent again, it would be refused again. */
export const isRefusedForGood = (error: unknown): boolean => REFUSALS.includes(toText(toFields(error).code));

/** What an action changes in a thread, for the inbox's own copy of it. */
export function buildSupportThreadActionPatch(
  action: SupportThreadAction,
  actor = "",
  time = new Date().toISOString(),
) {
  // The same time goes into the general stamp and the action's own one, so updatedAt equals
  // resolvedAt, for example. The action "read" adds no field of its own and yields just the two
  // general stamps.
  return { updatedAt: time, updatedBy: actor, ...describeAction(action, actor, time) };
}

function describeAction(action: SupportThreadAction, actor: string, time: string) {
  switch (action) {
    case "preserve":
      // A null date lifts the limit on keeping the thread. Taking the protection away starts a new
      // period of three months from that moment, whatever date the thread had before.
      return { preserved: true, preservedAt: time, preservedBy: actor, retainedUntil: null };
    case "unpreserve":
      return {
        preserved: false,
        preservedClearedAt: time,
        preservedClearedBy: actor,
        retainedUntil: computeSupportRetentionDate(time),
      };
    case "resolve":
      return {
        status: SupportThreadStatus.RESOLVED,
        resolvedAt: time,
        resolvedBy: actor,
        retainedUntil: computeSupportRetentionDate(time),
        unreadDeveloper: false,
      };
    case "archive":
      return {
        status: SupportThreadStatus.ARCHIVED,
        archived: true,
        deletedSoft: true,
        hiddenFromSupportInbox: true,
        archivedAt: time,
        archivedBy: actor,
      };
    case "escalate":
      return { status: SupportThreadStatus.ESCALATED, escalatedAt: time, escalatedBy: actor, priority: "human" };
    default:
      return {};
  }
}

/** A day that the month doesn't have rolls over into the next one. */
function computeSupportRetentionDate(time: string): string {
  // Months are counted in the device's local time and the result is written in UTC. From 30
  // November, three months on would be 30 February, which becomes 2 March in a common year.
  const date = toValidDate(time);
  date.setMonth(date.getMonth() + RETENTION_MONTHS);
  return date.toISOString();
}
