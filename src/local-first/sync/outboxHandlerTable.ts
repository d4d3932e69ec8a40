import type { OutboxEntityType, OutboxOperation, OutboxOperationType } from "../outboxTypes";
import type { SyncSession } from "./syncSession";

/** What became of a change: the cloud has it, or refuses it for a reason that another attempt alone doesn't cure. */
export type OutboxHandlerResult =
  | {
      conflict?: false;
      summary?: object;
      /** The handler notes the operation itself, in one commit with its records. */
      isNoted?: boolean;
    }
  /** `error` is a code that other parts know. */
  | { conflict: true; error: string; summary?: object };

/**
 * Brings one change to the cloud. It may get the same change again, after a pass that was cut short or an answer that was
 * lost, and then finds that the cloud has it. What it throws is tried again later. The turn is all that the pass sends:
 * what several changes need to know of the cloud can be read at once.
 */
export type OutboxHandler = (
  operation: OutboxOperation,
  session: SyncSession,
  turn?: readonly OutboxOperation[],
) => Promise<OutboxHandlerResult>;

export type OutboxHandlers = Partial<Record<`${OutboxEntityType}:${OutboxOperationType}`, OutboxHandler>>;

/** What the runner looks handlers up in. */
export type OutboxHandlerTable = Readonly<
  Record<string, (operation: OutboxOperation, turn?: readonly OutboxOperation[]) => Promise<OutboxHandlerResult>>
>;

/** Each part of the business brings the handlers of its own changes. */
export function joinOutboxHandlers(groups: readonly OutboxHandlers[], session: SyncSession): OutboxHandlerTable {
  const handlers = groups.flatMap((group) => Object.entries(group));
  return Object.fromEntries(
    handlers.map(([key, handle]) => [key, (operation, turn) => handle(operation, session, turn)]),
  );
}

export function refuse(error: string, summary?: object): OutboxHandlerResult {
  return { conflict: true, error, summary };
}
