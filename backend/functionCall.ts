import { describeMissingService, type OutsideService } from "../src/core/rules/outsideServices";
import type { Caller } from "./auth/tokens";
import type { Draft } from "./draft";
import { ServiceError } from "./errors";
import { isRecord } from "./exchange";
import { MAX_REQUEST_BYTES } from "./firestore/requestSize";
import type { PlainRecord } from "./firestore/values";
import { findNetwork } from "./network";
import { accountDataPath, PlainDocuments, storeAccessRefused } from "./plainDocuments";
import type { Right } from "./rights/profileRights";
import { actsForStore, worksInAccount } from "./rights/storeAccess";
import type { SecretBox } from "./secretBox";
import type { OutsideServices } from "./services/outsideServices";
import type { StorePlace } from "./storePlace";

/**
 * A callable function. It takes what the application sent, and returns plain data or throws a `ServiceError`, whose
 * message people read unchanged. All that it writes is saved when it returns, and nothing when it throws. For this it
 * has to be synchronous.
 */
export type CallableFunction = (request: PlainRecord, call: FunctionCall) => PlainRecord;

/**
 * A function that needs several changes of the data. Each change is saved when it returns, whatever happens afterwards.
 * Meant for work that is slow on purpose, and for what has to stay written even if the call is refused.
 */
export interface SteppedFunction {
  inSteps(request: PlainRecord, step: RunStep): Promise<PlainRecord>;
}

export type RunStep = <Result>(decide: (call: FunctionCall) => Result) => Promise<Result>;

/** Functions by the names under which the application calls them. */
export type FunctionGroup = Record<string, CallableFunction | SteppedFunction>;

/** Runs a function of either kind and returns its answer. */
export const runFunction = (
  run: CallableFunction | SteppedFunction,
  request: PlainRecord,
  step: RunStep,
): Promise<PlainRecord> => ("inSteps" in run ? run.inSteps(request, step) : step((call) => run(request, call)));

/**
 * Checks what a caller sent. `length` is the size of the whole request in bytes: a change can't hold more than
 * Firestore accepts.
 */
export function readRequest(data: unknown, length: number): PlainRecord {
  if (length > MAX_REQUEST_BYTES) {
    throw new ServiceError("INVALID_ARGUMENT", "Esto es demasiado para enviarlo de una vez. Hazlo por partes.");
  }
  if (data === undefined || data === null) return {};
  if (!isRecord(data)) throw new ServiceError("INVALID_ARGUMENT", "A function takes one record.");
  return data;
}

const ANSWER_TABLE = "function-answers/";

export interface CallSurroundings {
  backendUrl: string;
  /**
   * The caller's address as the hosting reports it. It never comes from a header that the caller could have written,
   * since limits are counted by it.
   */
  callerAddress: string;
  /** The origin of the calling page, as the browser reports it. Empty for other callers. */
  pageOrigin: string;
  /** The storage bucket that holds the application's files. */
  bucket: string;
  secrets: SecretBox;
  /** The outside services that are connected here. */
  services: Partial<OutsideServices>;
  wantedOutcome: string;
}

/** One call of a function: who makes it, and the data as it stands then. */
export class FunctionCall {
  constructor(
    private readonly functionName: string,
    /** Undefined for a buyer who isn't signed in. */
    readonly caller: Caller | undefined,
    /** Reads and writes what functions keep to themselves, in tables that no client reads. */
    readonly draft: Draft,
    private readonly surroundings: CallSurroundings,
  ) {}

  /**
   * The answer that a test wants from an outside service in this call, in the function's own words. Empty otherwise.
   */
  get wantedOutcome(): string {
    return this.surroundings.wantedOutcome;
  }

  /**
   * Stands for the network that the call comes from, which is all that is known of a buyer who isn't signed in. Many
   * phones can share one. The address can't be read from it, so it may be kept for as long as a limit needs it.
   */
  get callerNetwork(): string {
    const { secrets, callerAddress } = this.surroundings;
    return secrets.mark(`network ${findNetwork(callerAddress)}`);
  }

  get pageOrigin(): string {
    return this.surroundings.pageOrigin;
  }

  /** The storage bucket that holds the application's files. */
  get bucket(): string {
    return this.surroundings.bucket;
  }

  /** Encrypts and decrypts what stores keep secret. */
  get secrets(): SecretBox {
    return this.surroundings.secrets.within(this);
  }

  /** The time of the call, as an ISO text. */
  get now(): string {
    return this.draft.now;
  }

  newId(): string {
    return this.draft.newId();
  }

  /** Returns random bytes that nobody can guess. */
  draw(byteCount: number): Buffer {
    return this.draft.draw(byteCount);
  }

  /** Returns the full address of a path on this server, as the caller reaches it. */
  toAddress(path: string): string {
    return this.surroundings.backendUrl + path;
  }

  /**
   * Returns an outside service. Refuses when it isn't connected, since nobody may mistake a sample answer for a real
   * one.
   */
  requireService<Name extends OutsideService>(name: Name): OutsideServices[Name] {
    const service = this.surroundings.services[name];
    if (service) return service;
    const details = { reason: "service-not-connected", service: name };
    throw new ServiceError("FAILED_PRECONDITION", describeMissingService(name), details);
  }

  hasService(name: OutsideService): boolean {
    return this.surroundings.services[name] !== undefined;
  }

  /** Returns the caller, who may also be signed in anonymously. Refuses without a session. */
  requireCaller(): Caller {
    if (!this.caller) throw new ServiceError("UNAUTHENTICATED", "Inicia sesión para continuar.");
    return this.caller;
  }

  /** The collections that belong to no account, such as `public_catalogs`. */
  get rootDocuments(): PlainDocuments {
    return new PlainDocuments(this.draft, "");
  }

  /**
   * Opens the account's collections for its owner and the devices that the owner accepted. The access rules are checked
   * for each record, as they are when the caller reads and writes without a function.
   */
  openAccount(ownerUid: string): PlainDocuments {
    const visitor = { caller: this.caller, reader: this.draft, asksFunction: true };
    if (!worksInAccount(visitor, ownerUid)) throw storeAccessRefused();
    return new PlainDocuments(this.draft, accountDataPath(ownerUid), visitor);
  }

  actsForStore(place: StorePlace, rights: readonly Right[] = []): boolean {
    return actsForStore({ caller: this.caller, reader: this.draft }, place, rights);
  }

  /** Opens the account's collections for any caller. The function itself decides what a buyer may learn or change. */
  accountDocuments(ownerUid: string): PlainDocuments {
    return new PlainDocuments(this.draft, accountDataPath(ownerUid));
  }

  /**
   * Decides once for each key of an account, for good. Any later call with the same key gets the first answer, even one
   * from another device at the same moment. Check the caller first, since the answer is given to anybody. If somebody
   * could guess the key and use it up, `isDone` has to tell whether the stored answer is true.
   */
  once(
    ownerUid: string,
    idempotencyKey: string,
    decide: () => PlainRecord,
    isDone: (answer: PlainRecord) => boolean = () => true,
  ): PlainRecord {
    if (!idempotencyKey) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave de la operación.");
    const table = ANSWER_TABLE + this.functionName;
    const key = `${ownerUid}/${idempotencyKey}`;
    const known = this.draft.get<PlainRecord>(table, key);
    if (known && isDone(known)) return known;
    const answer = decide();
    this.draft.set(table, key, answer);
    return answer;
  }
}
