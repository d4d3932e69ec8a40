import { toValidDate } from "../rules/text";
import { withTimeout } from "../runtime/timeLimits";
import {
  type CallableClientSettings,
  type CallFunction,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";

/** The chat between a store and Quorvi's support. */
export const SupportThreadStatus = Object.freeze({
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

const callableNames = {
  listThreads: "supportListThreads",
  listMessages: "supportListMessages",
  sendMessage: "supportSendMessage",
  updateThreadAction: "supportUpdateThreadAction",
  backfillSummaries: "supportBackfillSummaries",
};

export function createSupportClient(settings: CallableClientSettings) {
  const callFunction = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    describeFailure: (failure) =>
      /permission|unauthenticated|functions|httpscallable|internal/i.test(failure.message)
        ? createFailure(UNREACHABLE, { cause: failure })
        : failure,
  });
  const callInTime: CallFunction = (name, payload) =>
    withTimeout(callFunction(name, payload), ANSWER_LIMIT_MS, UNREACHABLE);
  return createMethods(callableNames, callInTime);
}

type ThreadAction = "read" | "preserve" | "unpreserve" | "resolve" | "archive" | "escalate";

/** What an action changes in a thread, for the inbox's own copy of it. */
export function buildSupportThreadActionPatch(
  action: ThreadAction,
  actor = "",
  time = new Date().toISOString(),
): Record<string, unknown> {
  const changes: Partial<Record<ThreadAction, object>> = {
    preserve: { preserved: true, preservedAt: time, preservedBy: actor, retainedUntil: null },
    unpreserve: {
      preserved: false,
      preservedClearedAt: time,
      preservedClearedBy: actor,
      retainedUntil: computeSupportRetentionDate(time),
    },
    resolve: {
      status: SupportThreadStatus.RESOLVED,
      resolvedAt: time,
      resolvedBy: actor,
      retainedUntil: computeSupportRetentionDate(time),
      unreadDeveloper: false,
    },
    archive: {
      status: SupportThreadStatus.ARCHIVED,
      archived: true,
      deletedSoft: true,
      hiddenFromSupportInbox: true,
      archivedAt: time,
      archivedBy: actor,
    },
    escalate: {
      status: SupportThreadStatus.ESCALATED,
      escalatedAt: time,
      escalatedBy: actor,
      priority: "human",
    },
  };
  return { updatedAt: time, updatedBy: actor, ...changes[action] };
}

/** A day that the month doesn't have rolls over into the next one. */
export function computeSupportRetentionDate(time: string, months = RETENTION_MONTHS): string {
  const date = toValidDate(time);
  date.setMonth(date.getMonth() + months);
  return date.toISOString();
}
