import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { PublishObserver, PublishProgressEvent } from "./publication";

const CATALOG_PUBLISH_STEP_TIMEOUT_MS = 25_000;
/** The limit for steps that upload pictures or files. */
export const CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS = 90_000;

const TIMEOUT = "catalog-publish-timeout:";

export const isCatalogPublishTimeout = (error: unknown) => error instanceof Error && error.message.startsWith(TIMEOUT);

type Task<Result> = (observer: Required<PublishObserver>) => Promise<Result>;

/**
 * Cancels a step that has made no progress for this time. Hundreds of photos may take long, but a step that hangs may
 * not. The signal tells the task that nobody waits any more, so that it uploads nothing else.
 */
function runCatalogPublishStep<Result>(
  name: string,
  task: Task<Result>,
  limitMs = CATALOG_PUBLISH_STEP_TIMEOUT_MS,
  tell?: (event: PublishProgressEvent) => void,
): Promise<Result> {
  const controller = new AbortController();
  const { signal } = controller;
  return new Promise((resolve, reject) => {
    const giveUp = () => {
      controller.abort();
      reject(new Error(`${TIMEOUT}${name}`));
    };
    let timer = setTimeout(giveUp, limitMs);
    const onProgress = (event: PublishProgressEvent) => {
      if (signal.aborted) return;
      clearTimeout(timer);
      timer = setTimeout(giveUp, limitMs);
      tell?.(event);
    };
    task({ signal, onProgress })
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

interface StepsOptions {
  /**
   * True when an invited device publishes. The cloud takes longer to check its rights, so steps without a confirmation
   * are left to the next publication.
   */
  isDelegated?: boolean;
  /** Throws when the account or the store of this publication no longer exists. */
  assertWanted?: () => void;
}

/** The steps of one publication. `pending` names those that the next publication has to repeat. */
export interface PublicationSteps {
  readonly pending: readonly string[];
  /** Runs a step. Any error ends the publication. */
  run: typeof runCatalogPublishStep;
  /** Runs a step in the same way, but an invited device continues without an answer. The result is undefined then. */
  runConfirmed<Result>(name: string, task: Task<Result>): Promise<Result | undefined>;
  /** Runs a step that buyers can do without for a while. The result is undefined if it fails. */
  runSoft<Result>(name: string, task: Task<Result>): Promise<Result | undefined>;
}

export function createPublicationSteps({ isDelegated = false, assertWanted }: StepsOptions = {}): PublicationSteps {
  const pending: string[] = [];
  const run: typeof runCatalogPublishStep = async (...step) => {
    assertWanted?.();
    return runCatalogPublishStep(...step);
  };
  return {
    pending,
    run,
    async runConfirmed(name, task) {
      try {
        return await run(name, task);
      } catch (error) {
        if (!isDelegated || !isCatalogPublishTimeout(error)) throw error;
        pending.push(name);
        return undefined;
      }
    },
    async runSoft(name, task) {
      assertWanted?.();
      try {
        return await run(name, task);
      } catch (error) {
        const { code, message } = toFields(error);
        const reason = firstText(code, message, error instanceof Error && error.message);
        pending.push(reason || (name === "alias-read" ? "alias-read-failed" : "alias-write-failed"));
        return undefined;
      }
    },
  };
}
