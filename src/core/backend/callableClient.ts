import type { Functions } from "firebase/functions";

/**
 * The cloud's functions are called through small clients, one for each area. A client knows the names of its functions,
 * says in Spanish when there is no connection, and decides which failures a person should read as they come.
 */
export type CallableFactory = (functions: Functions, name: string) => (payload: object) => Promise<unknown>;

export interface CallableClientSettings {
  functionsInstance?: Functions | null;
  callableFactory?: CallableFactory | null;
  /** Calls the functions in place of the SDK, on pages that don't carry it. */
  callFunction?: (name: string, payload: object) => Promise<unknown>;
}

/** The caller says what it relies on in the answer. */
export type CallableMethod = <Answer = unknown>(payload?: object) => Promise<Answer>;

export type CallFunction = <Answer>(name: string, payload: object) => Promise<Answer>;

/**
 * Known methods have the same requests and answers for every caller. For the others each caller states what it relies
 * on.
 */
export type CallableClient<Name extends string, KnownMethods> = KnownMethods &
  Record<Exclude<Name, keyof KnownMethods>, CallableMethod> & { callableNames: Readonly<Record<Name, string>> };

interface FailureRules {
  /** What a person reads when the cloud can't be reached. */
  unreachable: string;
  /** The failure that the caller gets in place of the caught one. */
  describeFailure?: (failure: CallableFailure) => unknown;
}

/** What is known of an error of the SDK. */
export interface CallableFailure {
  message: string;
  code?: string;
  details?: unknown;
  customData?: unknown;
}

export function createFunctionCaller(
  { functionsInstance, callableFactory, callFunction }: CallableClientSettings,
  { unreachable, describeFailure = (failure) => failure }: FailureRules,
): CallFunction {
  const send =
    functionsInstance && typeof callableFactory === "function"
      ? (name: string, payload: object) => callableFactory(functionsInstance, name)(payload)
      : callFunction;
  return async <Answer>(name: string, payload: object) => {
    if (!send) throw new Error(unreachable);
    try {
      return unwrapAnswer(await send(name, payload)) as Answer;
    } catch (caught) {
      throw describeFailure(readFailure(caught, unreachable));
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

/**
 * The SDK writes the HTTP status behind the message: " [400]". A request that never arrived has the status 0 and is
 * called an internal error; one that got no answer in 70 seconds has none. An answer that breaks off counts as none: what
 * was asked for may be done. So does one that no function wrote, such as a gateway's page or a hotel's login: of it, the
 * SDK tells the status alone, "unknown [502]".
 */
const NO_ANSWER =
  /^deadline-exceeded$| \[0\]$|^[a-z-]+ \[\d+\]$|^Response is (not valid JSON object|missing data field)/;

function readFailure(caught: unknown, unreachable: string): CallableFailure {
  if (!(caught instanceof Error)) return caught as CallableFailure;
  if (NO_ANSWER.test(caught.message)) {
    return createFailure(unreachable, { code: "functions/unavailable", cause: caught });
  }
  // A person reads only what lies between the SDK's own words.
  caught.message = caught.message.replace(/^FirebaseError:\s*/i, "").replace(/ \[\d+\]$/, "");
  return caught;
}
