import { readCaller } from "./auth/tokens";
import { endOverduePayments } from "./catalogCheckout/gatewayPayments";
import type { Database } from "./database";
import { ServiceError } from "./errors";
import { isRecord, type Service } from "./exchange";
import type { PlainRecord } from "./firestore/values";
import { FunctionCall, type FunctionGroup, type RunStep } from "./functionCall";
import { accountDeletionFunctions } from "./functions/accountDeletion";
import { accountStoreFunctions } from "./functions/accountStores";
import { catalogAnalyticsFunctions } from "./functions/catalogAnalytics";
import { catalogCheckoutFunctions } from "./functions/catalogCheckout";
import { createCatalogImportFunctions } from "./functions/catalogImport";
import { catalogOrderFunctions } from "./functions/catalogOrders";
import { catalogPaymentSettingsFunctions } from "./functions/catalogPaymentSettings";
import { catalogPaymentFunctions } from "./functions/catalogPayments";
import { customerFormFunctions } from "./functions/customerForms";
import { deviceAdministrationFunctions } from "./functions/deviceAdministration";
import { inventoryFunctions } from "./functions/inventory";
import { invitedDeviceFunctions } from "./functions/invitedDevices";
import { invoiceScanFunctions } from "./functions/invoiceScans";
import { mercadoLibreFunctions } from "./functions/mercadoLibre";
import { notificationFunctions } from "./functions/notifications";
import { orderTrackingFunctions } from "./functions/orderTracking";
import { restaurantAccountingFunctions } from "./functions/restaurantAccounting";
import { restaurantDeliveryFunctions } from "./functions/restaurantDelivery";
import { restaurantMenuFunctions } from "./functions/restaurantMenu";
import { restaurantOrderNoticeFunctions } from "./functions/restaurantOrderNotices";
import { shippingFunctions } from "./functions/shipping";
import { shippingConnectorFunctions } from "./functions/shippingConnectors";
import { createShippingGuideFunctions } from "./functions/shippingGuides";
import type { TestSwitches } from "./testSwitches";

const groups = [
  inventoryFunctions,
  accountStoreFunctions,
  accountDeletionFunctions,
  deviceAdministrationFunctions,
  invitedDeviceFunctions,
  notificationFunctions,
  catalogPaymentFunctions,
  catalogOrderFunctions,
  catalogCheckoutFunctions,
  catalogPaymentSettingsFunctions,
  catalogAnalyticsFunctions,
  customerFormFunctions,
  mercadoLibreFunctions,
  orderTrackingFunctions,
  restaurantAccountingFunctions,
  restaurantMenuFunctions,
  restaurantOrderNoticeFunctions,
  restaurantDeliveryFunctions,
  invoiceScanFunctions,
  shippingFunctions,
  shippingConnectorFunctions,
];

/** Buyers' pages look whenever they ask: this is for the till, which sells the same goods. */
const UNPAID_CHECK_MS = 60_000;

/** Callable functions, at `/<project>/<region>/<name>`. `localSites`: see `BackendOptions`. */
export function createFunctionService(
  database: Database,
  switches: TestSwitches,
  localSites: readonly string[],
): Service {
  const end = new AbortController();
  const functions = joinGroups([
    ...groups,
    createCatalogImportFunctions({ localSites, signal: end.signal }),
    createShippingGuideFunctions(end.signal),
  ]);
  const endUnpaid = () => database.change((draft) => endOverduePayments(draft)).catch(console.error);
  const timer = setInterval(() => void endUnpaid(), UNPAID_CHECK_MS).unref();
  return {
    close() {
      clearInterval(timer);
      end.abort();
    },
    async handle(exchange) {
      const name = exchange.path.split("/")[3] ?? "";
      const run = functions.get(name);
      if (!run || exchange.method !== "POST") {
        throw new ServiceError("NOT_FOUND", `The backend has no function "${name}".`, { functionName: name });
      }
      const caller = readCaller(database, exchange.header("Authorization"));
      const request = readRequest(await exchange.readJson());
      const orderedFailure = switches.takeFailure(name, caller);
      if (orderedFailure) throw orderedFailure;
      const surroundings = {
        backendUrl: exchange.url.origin,
        callerAddress: exchange.request.socket.remoteAddress ?? "",
        pageOrigin: exchange.header("Origin") ?? "",
        secrets: database.secrets,
        wantedOutcome: switches.takeOutcome(name, caller),
      };
      const step: RunStep = (decide) =>
        database.change((draft) => decide(new FunctionCall(name, caller, draft, surroundings)));
      const result = await ("inSteps" in run ? run.inSteps(request, step) : step((call) => run(request, call)));
      exchange.answerJson({ result });
    },
  };
}

function readRequest({ data }: Record<string, unknown>): PlainRecord {
  if (data === undefined || data === null) return {};
  if (!isRecord(data)) throw new ServiceError("INVALID_ARGUMENT", "A function takes one record.");
  return data;
}

function joinGroups(groups: FunctionGroup[]): Map<string, FunctionGroup[string]> {
  const joined = new Map<string, FunctionGroup[string]>();
  for (const [name, run] of groups.flatMap((group) => Object.entries(group))) {
    if (joined.has(name)) throw new Error(`Two functions are called ${name}.`);
    joined.set(name, run);
  }
  return joined;
}
