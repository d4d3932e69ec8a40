import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { PublishObserver, PublishProgressEvent } from "./publication";

const CATALOG_PUBLISH_STEP_TIMEOUT_MS = 25_000;
/** For steps that send pictures or files. */
export const CATALOG_PUBLISH_LONG_STEP_TIMEOUT_MS = 90_000;

const TIMEOUT = "catalog-publish-timeout:";

export const isCatalogPublishTimeout = (error: unknown) => error instanceof Error && error.message.startsWith(TIMEOUT);

type Task<Result> = (observer: Required<PublishObserver>) => Promise<Result>;

/**
 * Gives a step up when nothing of it has moved for so long: hundreds of photos may take their time, one that hangs may not.
 * Its task then hears by the signal that nobody waits any longer, and sends nothing more.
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
  /** An invited device publishes: its line to the cloud's rules is longer, and what it can't confirm may wait. */
  isDelegated?: boolean;
  /** Throws when the account or the store for which the publication began is no longer there. */
  assertWanted?: () => void;
}

/** The steps of one publication, and what of them still has to be made up for by the next one. */
export interface PublicationSteps {
  readonly pending: readonly string[];
  /** Whatever goes wrong in it ends the publication. */
  run: typeof runCatalogPublishStep;
  /** The same, but an invited device goes on without an answer. Undefined then. */
  runConfirmed<Result>(name: string, task: Task<Result>): Promise<Result | undefined>;
  /** Buyers can do without it for a while. Undefined when it failed. */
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
