import type { Socket } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { accountUid } from "./auth/samplePeople";
import type { Caller } from "./auth/tokens";
import type { Database } from "./database";
import { type ErrorStatus, isErrorStatus, ServiceError } from "./errors";
import type { Exchange, Service } from "./exchange";
import { listPushes } from "./pushes";
import { addSampleStore } from "./sampleStore";
import { addSampleRestaurant } from "./samples/restaurant/sampleRestaurant";

/** What a test can ask of the backend while it runs. Only this machine can reach the addresses for it. */
export interface TestSwitches extends Service {
  /** Called before each request to the other services. Waits or refuses, as a test has ordered. */
  interfere(exchange: Exchange): Promise<void>;
  /** Returns the error that a test ordered for the next call of this function, once. */
  takeFailure(functionName: string, caller: Caller | undefined): ServiceError | undefined;
  /** The outcome that a test ordered for the next call of this function, once. Empty when no test ordered one. */
  takeOutcome(functionName: string, caller: Caller | undefined): string;
}

interface CallOrder {
  functionName: string;
  /**
   * The account whose call is meant, where several tests share one backend. When left out, the next call of anybody
   * counts.
   */
  uid?: string;
}

export interface OrderedFailure extends CallOrder {
  status: ErrorStatus;
  message?: string;
  details?: unknown;
}

/** One of several answers that an outside service may give. The function's file lists them. */
export interface OrderedOutcome extends CallOrder {
  outcome: string;
}

const LOOPBACK_ADDRESS = /^(::1|(::ffff:)?127\.\d+\.\d+\.\d+)$/;

export function createTestSwitches(database: Database): TestSwitches {
  const sockets = new Set<Socket>();
  const closing = new AbortController();
  let isNetworkDown = false;
  let delayMs = 0;
  let failures: OrderedFailure[] = [];
  let outcomes: OrderedOutcome[] = [];

  /** The orders that tests can send, by their paths. What a switch returns is the answer. */
  const switches: Record<string, (order: Record<string, unknown>, ownSocket: Socket) => unknown> = {
    "/test/drop-connections": (_order, ownSocket) => {
      isNetworkDown = true;
      for (const socket of sockets) if (socket !== ownSocket) socket.destroy();
    },
    "/test/restore-connections": () => {
      isNetworkDown = false;
    },
    "/test/delay-answers": ({ milliseconds }) => {
      if (typeof milliseconds !== "number" || !(milliseconds >= 0)) throw invalidOrder("milliseconds");
      delayMs = milliseconds;
    },
    "/test/fail-next-call": (order) => void failures.push(readFailure(order)),
    "/test/choose-outcome": (order) => {
      if (typeof order.outcome !== "string") throw invalidOrder("outcome");
      outcomes.push({ ...readCallOrder(order), outcome: order.outcome });
    },
    "/test/add-sample-store": (order) => addSampleStore(database, readOwner(order)),
    "/test/add-sample-restaurant": (order) => addSampleRestaurant(database, readOwner(order)),
    "/test/read-pushes": ({ token }) => {
      if (typeof token !== "string") throw invalidOrder("token");
      return { messages: listPushes(database, token) };
    },
    "/test/reset": () => {
      isNetworkDown = false;
      delayMs = 0;
      failures = [];
      outcomes = [];
    },
  };

  return {
    async handle(exchange) {
      const { socket } = exchange.request;
      if (!LOOPBACK_ADDRESS.test(socket.remoteAddress ?? "")) {
        throw new ServiceError("PERMISSION_DENIED", "Only programs on this machine may do that.");
      }
      const turn = exchange.method === "POST" && Object.hasOwn(switches, exchange.path) && switches[exchange.path];
      if (!turn) throw new ServiceError("NOT_FOUND", `There is no switch at ${exchange.path}.`);
      exchange.answerJson((await turn(await exchange.readJson(), socket)) ?? {});
    },

    async interfere({ request: { socket } }) {
      if (!sockets.has(socket)) {
        sockets.add(socket);
        socket.once("close", () => sockets.delete(socket));
      }
      if (isNetworkDown) socket.destroy();
      else if (delayMs > 0) await wait(delayMs, undefined, { signal: closing.signal }).catch(() => socket.destroy());
      // A request whose connection is broken isn't carried out, as if it had never arrived.
      if (socket.destroyed) throw new ServiceError("UNAVAILABLE", "The connection broke.");
    },

    takeFailure(functionName, caller) {
      const failure = takeOrder(failures, functionName, caller);
      return (
        failure && new ServiceError(failure.status, failure.message ?? "A test ordered this failure.", failure.details)
      );
    },

    takeOutcome: (functionName, caller) => takeOrder(outcomes, functionName, caller)?.outcome ?? "",

    close: () => closing.abort(),
  };
}

/** Takes the oldest order that is meant for this call. Each order counts once. */
function takeOrder<Order extends CallOrder>(orders: Order[], functionName: string, caller: Caller | undefined) {
  const position = orders.findIndex((order) => {
    return order.functionName === functionName && (!order.uid || order.uid === caller?.uid);
  });
  return position < 0 ? undefined : orders.splice(position, 1)[0];
}

function readCallOrder({ functionName, uid }: Record<string, unknown>): CallOrder {
  if (typeof functionName !== "string") throw invalidOrder("functionName");
  if (uid !== undefined && typeof uid !== "string") throw invalidOrder("uid");
  return { functionName, uid };
}

function readFailure(order: Record<string, unknown>): OrderedFailure {
  const { status, message, details } = order;
  if (!isErrorStatus(status)) throw invalidOrder("status");
  if (message !== undefined && typeof message !== "string") throw invalidOrder("message");
  return { ...readCallOrder(order), status, message, details };
}

function readOwner({ email, name }: Record<string, unknown>) {
  if (typeof email !== "string" || typeof name !== "string") throw invalidOrder("email and name");
  return { uid: accountUid(email), email, name };
}

function invalidOrder(member: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", `The switch needs a valid "${member}".`);
}
