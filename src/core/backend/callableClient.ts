import type { Functions } from "firebase/functions";

/**
 * The cloud's functions are called through small clients, one for each area. A client knows the names of its functions,
 * says in Spanish when there is no connection, and decides which failures a person should read as they come.
 */
export type CallableFactory = (functions: Functions, name: string) => (payload: object) => Promise<unknown>;

export interface CallableClientSettings {
  functionsInstance?: Functions | null;
  callableFactory?: CallableFactory | null;
}

/** The caller says what it relies on in the answer. */
export type CallableMethod = <Answer = unknown>(payload?: object) => Promise<Answer>;

export type CallFunction = <Answer>(name: string, payload: object) => Promise<Answer>;

interface FailureRules {
  /** What a person reads when the cloud can't be reached. */
  unreachable: string;
  /** The failure that the caller gets in place of the caught one. */
  describeFailure?: (failure: CallableFailure) => unknown;
}

/** What the SDK's errors say, as far as they say it. */
export interface CallableFailure {
  message: string;
  code?: string;
  details?: unknown;
  customData?: unknown;
}

export function createFunctionCaller(
  { functionsInstance, callableFactory }: CallableClientSettings,
  { unreachable, describeFailure = (failure) => failure }: FailureRules,
): CallFunction {
  return async <Answer>(name: string, payload: object) => {
    if (!functionsInstance || typeof callableFactory !== "function") throw new Error(unreachable);
    try {
      return unwrapAnswer(await callableFactory(functionsInstance, name)(payload)) as Answer;
    } catch (caught) {
      if (isLostConnection(caught)) throw createFailure(unreachable, { code: "functions/unavailable", cause: caught });
      throw describeFailure(removeStatus(caught));
    }
  };
}

/** One method for each function of the table, and the table itself. */
export function createMethods<Name extends string>(callableNames: Record<Name, string>, call: CallFunction) {
  const methods = Object.fromEntries(
    Object.entries<string>(callableNames).map(([method, name]) => [method, (payload = {}) => call(name, payload)]),
  ) as Record<Name, CallableMethod>;
  return { ...methods, callableNames: Object.freeze(callableNames) };
}

export function createFailure(message: string, fields: { code?: string; details?: unknown; cause?: unknown }): Error {
  const { cause, ...others } = fields;
  return Object.assign(new Error(message, { cause }), others);
}

function unwrapAnswer(answer: unknown): unknown {
  return typeof answer === "object" && answer !== null && "data" in answer ? (answer.data ?? answer) : answer;
}

/** The SDK writes the HTTP status behind the message: " [400]". A request that never arrived has the status 0. */
const STATUS = / \[(\d+)\]$/;

function isLostConnection(failure: unknown): boolean {
  return failure instanceof Error && STATUS.exec(failure.message)?.[1] === "0";
}

function removeStatus(failure: unknown): CallableFailure {
  if (!(failure instanceof Error)) return failure as CallableFailure;
  failure.message = failure.message.replace(STATUS, "");
  return failure;
}
