import { withTimeout } from "../../core/runtime/timeLimits";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { OutboxAuthor } from "../offline/restaurantOutbox";

/** Who works in which restaurant, as each request to the cloud says it. */
export interface OperationsPlace extends OutboxAuthor {
  profileName: string;
}

export interface OperationsServices {
  getPlace(): OperationsPlace;
  /** Another text than before: the store or the profile has changed, and an answer to an earlier question is nobody's any more. */
  getVisit(): string;
  isOnline(): boolean;
  /** The cloud refused a change: an order stands otherwise than the board shows it. */
  onChangeRefused?(): void;
  showNotification: ShowNotification;
}

/** Where the answers of the open restaurant end up. Nothing of an earlier visit is shown or told. */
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

/** Where nothing can go on without the cloud. */
export const ANSWER_LIMIT_MS = 20_000;

/** On a line that is up but brings nothing, the kitchen and the waiters go on without it. */
export const GO_ON_AFTER_MS = 10_000;

/** For windows that stay until the cloud has answered: on a line that brings nothing, somebody can go on. */
export const awaitAnswer = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  withTimeout(answer, ANSWER_LIMIT_MS, "No llegó la respuesta. Inténtalo otra vez: no se hará dos veces.");
