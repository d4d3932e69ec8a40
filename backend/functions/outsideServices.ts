import type { OutsideService } from "../../src/core/rules/outsideServices";
import type { CallableFunction, FunctionGroup, SteppedFunction } from "../functionCall";

/**
 * The functions for which the local backend plays an outside service. They refuse where that service isn't connected.
 * Functions that ask a service by `requireService` refuse by themselves (`../services/outsideServices.ts`).
 */
export const askedServices: Readonly<Record<string, OutsideService>> = {
  shippingConnectProvider: "connectors",
  shippingTrack: "connectors",
  shippingGetLabel: "connectors",
  shippingCancelShipment: "connectors",
};

/** Makes each of these functions check first whether its service is connected here. */
export function requireAskedServices(group: FunctionGroup): FunctionGroup {
  return Object.fromEntries(
    Object.entries(group).map(([name, run]) => {
      const service = askedServices[name];
      return [name, service ? requireService(service, run) : run];
    }),
  );
}

function requireService(
  service: OutsideService,
  run: CallableFunction | SteppedFunction,
): CallableFunction | SteppedFunction {
  if ("inSteps" in run) {
    return {
      async inSteps(request, step) {
        await step((call) => call.requireService(service));
        return run.inSteps(request, step);
      },
    };
  }
  return (request, call) => {
    call.requireService(service);
    return run(request, call);
  };
}
