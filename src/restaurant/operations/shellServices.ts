import { withTimeout } from "../../core/runtime/timeLimits";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { OutboxAuthor } from "../offline/restaurantOutbox";

/** Who works in which restaurant, as each request to the cloud says it. */
interface OperationsPlace extends OutboxAuthor {
  profileName: string;
}

export interface OperationsServices {
  getPlace(): OperationsPlace;
  /** A text that changes with the store or the profile. Answers to questions from before are then dropped. */
  getVisit(): string;
  isOnline(): boolean;
  /** The cloud refused a change: an order stands otherwise than the board shows it. */
  onChangeRefused?(): void;
  showNotification: ShowNotification;
}

/** Collects the answers for the open restaurant. Nothing of an earlier visit is shown or announced. */
export function beginVisit({ getPlace, getVisit, showNotification }: OperationsServices) {
  const visit = getVisit();
  const isCurrent = () => visit === getVisit();
  const { ownerUid, storeId, profileId, userId, profileName } = getPlace();
  const author = { ownerUid, storeId, profileId, userId };
  const tell: ShowNotification = (...notice) => {
    if (isCurrent()) showNotification(...notice);
  };
  return { author, request: { ownerUid, storeId, profileId }, profileName, isCurrent, tell };
}

/** The limit for requests without whose answer nothing can go on. */
export const ANSWER_LIMIT_MS = 20_000;

/** After this time, the kitchen and the waiters go on without an answer. */
export const GO_ON_AFTER_MS = 10_000;

/**
 * Waits for an answer in a window that stays open meanwhile. The limit lets the person go on if the line brings
 * nothing.
 */
export const awaitAnswer = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  withTimeout(answer, ANSWER_LIMIT_MS, "No llegó la respuesta. Inténtalo otra vez: no se hará dos veces.");
