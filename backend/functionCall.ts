import { describeMissingService, type OutsideService } from "../src/core/rules/outsideServices";
import { actsForStore, type StorePlace, worksInAccount } from "./accessRules";
import type { Caller } from "./auth/tokens";
import type { Draft } from "./draft";
import { ServiceError } from "./errors";
import { isRecord } from "./exchange";
import { MAX_REQUEST_BYTES } from "./firestore/requestSize";
import type { PlainRecord } from "./firestore/values";
import { findNetwork } from "./network";
import { accountDataPath, PlainDocuments, storeAccessRefused } from "./plainDocuments";
import type { Right } from "./profileRights";
import type { SecretBox } from "./secretBox";
import type { OutsideServices } from "./services/outsideServices";

/**
 * A callable function: it takes what the application sent, and returns plain data or throws a `ServiceError`, whose
 * message people read as it stands. All that it writes is kept when it returns, and nothing when it throws; so it is
 * synchronous.
 */
export type CallableFunction = (request: PlainRecord, call: FunctionCall) => PlainRecord;

/**
 * A function that needs several changes of the data: each is kept when it returns, whatever comes after. For work that is
 * slow on purpose, and for what has to stay written though the call is refused.
 */
export interface SteppedFunction {
  inSteps(request: PlainRecord, step: RunStep): Promise<PlainRecord>;
}

export type RunStep = <Result>(decide: (call: FunctionCall) => Result) => Promise<Result>;

/** Functions by the name that the application calls. */
export type FunctionGroup = Record<string, CallableFunction | SteppedFunction>;

/** A function's answer, of whichever kind it is. */
export const runFunction = (
  run: CallableFunction | SteppedFunction,
  request: PlainRecord,
  step: RunStep,
): Promise<PlainRecord> => ("inSteps" in run ? run.inSteps(request, step) : step((call) => run(request, call)));

/** What a caller sent along, and how many bytes all of it had: more than Firestore takes doesn't fit into a change. */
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
  /** As the hosting names it, and never as a header says that the caller could have written: limits count by it. */
  callerAddress: string;
  /** Of the page that calls, as its browser says; empty elsewhere. */
  pageOrigin: string;
  /** Where the application's files are. */
  bucket: string;
  secrets: SecretBox;
  /** Those that answer here. */
  services: Partial<OutsideServices>;
  wantedOutcome: string;
}

/** One call of a function: who makes it, and the data as it stands then. */
export class FunctionCall {
  constructor(
    private readonly functionName: string,
    /** Nobody for a buyer who isn't signed in. */
    readonly caller: Caller | undefined,
    /** For what functions keep to themselves, in tables that no client reads. */
    readonly draft: Draft,
    private readonly surroundings: CallSurroundings,
  ) {}

  /** What a test wants an outside service to answer this time, in the function's own words; empty otherwise. */
  get wantedOutcome(): string {
    return this.surroundings.wantedOutcome;
  }

  /**
   * Where the call comes from: all that is known of a buyer who isn't signed in. Many phones can share it. Nobody reads the
   * address from it, so that it may be kept for as long as a limit needs it.
   */
  get callerNetwork(): string {
    const { secrets, callerAddress } = this.surroundings;
    return secrets.mark(`network ${findNetwork(callerAddress)}`);
  }

  get pageOrigin(): string {
    return this.surroundings.pageOrigin;
  }

  /** Where the application's files are. */
  get bucket(): string {
    return this.surroundings.bucket;
  }

  /** Opens and closes what stores keep secret. */
  get secrets(): SecretBox {
    return this.surroundings.secrets.within(this);
  }

  /** When this happens, as an ISO text. */
  get now(): string {
    return this.draft.now;
  }

  newId(): string {
    return this.draft.newId();
  }

  /** Bytes that nobody guesses. */
  draw(byteCount: number): Buffer {
    return this.draft.draw(byteCount);
  }

  /** An address on this server, as the caller reaches it. */
  toAddress(path: string): string {
    return this.surroundings.backendUrl + path;
  }

  /** Refuses where it isn't connected: nobody may take a sample for the truth. */
  requireService<Name extends OutsideService>(name: Name): OutsideServices[Name] {
    const service = this.surroundings.services[name];
    if (service) return service;
    const details = { reason: "service-not-connected", service: name };
    throw new ServiceError("FAILED_PRECONDITION", describeMissingService(name), details);
  }

  hasService(name: OutsideService): boolean {
    return this.surroundings.services[name] !== undefined;
  }

  /** For what only somebody with a session may ask, a nameless one included. */
  requireCaller(): Caller {
    if (!this.caller) throw new ServiceError("UNAUTHENTICATED", "Inicia sesión para continuar.");
    return this.caller;
  }

  /** The collections that belong to no account, such as `public_catalogs`. */
  get rootDocuments(): PlainDocuments {
    return new PlainDocuments(this.draft, "");
  }

  /**
   * The account's collections, for its owner and the devices that the owner accepted. The access rules hold for each
   * record, as they do for what the caller reads and writes without a function.
   */
  openAccount(ownerUid: string): PlainDocuments {
    const visitor = { caller: this.caller, reader: this.draft, asksFunction: true };
    if (!worksInAccount(visitor, ownerUid)) throw storeAccessRefused();
    return new PlainDocuments(this.draft, accountDataPath(ownerUid), visitor);
  }

  actsForStore(place: StorePlace, rights: readonly Right[] = []): boolean {
    return actsForStore({ caller: this.caller, reader: this.draft }, place, rights);
  }

  /** The account's collections, whoever calls: the function itself decides what a buyer may learn or change. */
  accountDocuments(ownerUid: string): PlainDocuments {
    return new PlainDocuments(this.draft, accountDataPath(ownerUid));
  }

  /**
   * Decides once for each key of an account, for good. Whoever comes with the same key later, another device at the
   * same moment included, gets the first answer. Check the caller before: the answer is given to anybody. Where somebody could
   * guess the key and use it up, `isDone` says whether that answer is true.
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
