import type { Caller } from "./auth/tokens";
import type { ServiceError } from "./errors";
import type { Exchange, Service } from "./exchange";

/** What a test can ask of the backend while it runs, over addresses that only this machine reaches. */
export interface TestSwitches extends Service {
  /** Called before each request of the other services: waits or refuses as a test asked. */
  interfere(exchange: Exchange): Promise<void>;
  /** The error that a test ordered for the next call of this function, once. */
  takeFailure(functionName: string, caller: Caller | undefined): ServiceError | undefined;
}
