import { isDeepStrictEqual } from "node:util";
import { toFields } from "../../src/core/rules/cloudValues";
import type { CustomerRecord } from "../../src/customers/customerRecord";
import {
  buildOrderPreShipmentRequest,
  type Envios99PreShipmentRequest,
} from "../../src/shipping/guides/preShipmentRequest";
import { applyCurrentCustomerToOrder, listOrderCustomerIds } from "../../src/shipping/quotes/orderCustomer";
import { ServiceError } from "../errors";
import { isValidName } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";

/**
 * Returns the request for an order's guide, worked out from the stored order and its customer as they are now. Of what
 * the caller sent, only the note for the carrier counts. If they want something else, nothing is paid: either their
 * device doesn't know the latest changes yet, or somebody wants the parcel sent elsewhere.
 */
export function workOutPreShipment(
  asked: PlainRecord,
  order: PlainRecord,
  account: PlainDocuments,
): Envios99PreShipmentRequest {
  const customers = listOrderCustomerIds(order)
    .filter(isValidName)
    .flatMap((id): CustomerRecord[] => {
      const customer = account.get("customers", id);
      return customer?.storeId === order.storeId ? [{ ...customer, id }] : [];
    });
  const current = applyCurrentCustomerToOrder(order, customers);
  const request = buildOrderPreShipmentRequest(current, { observation: readText(asked, "Observaciones") });
  if (isDeepStrictEqual(listDecisions(asked), listDecisions(request))) return request;
  const message = "El pedido o su cliente cambiaron. Revisa a dónde va el envío y vuelve a pedir la guía.";
  throw new ServiceError("FAILED_PRECONDITION", message, { reason: "guide-request-outdated" });
}

/** Lists what the request says about who gets the parcel, what they pay for it, and who brings it. */
function listDecisions({
  Destinatario,
  AplicaContrapago,
  valorDeclarado,
  transportadora,
}: PlainRecord | Envios99PreShipmentRequest): PlainRecord {
  // An address that stands in for a missing one can differ between the page and its server.
  const { correo, ...recipient } = toFields(Destinatario);
  return { ...recipient, AplicaContrapago, valorDeclarado, carrier: toFields(transportadora).nombre };
}
