import { useRef, useState } from "react";
import { buyersClient } from "../../../core/backend/buyersClient";
import { launchCatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { readRefusal } from "../../../core/backend/refusals";
import { asArray } from "../../../core/rules/text";
import type { CheckoutStartResult } from "../checkout/checkoutRecords";
import {
  type CatalogOrderTrackingRef,
  listUnansweredOrders,
  pruneCatalogOrderTrackingRefs,
  readCatalogOrderTrackingRefs,
  rememberCatalogOrderTrackingRef,
} from "./orderReferences";
import type { TrackedOrder } from "./trackedOrder";

interface TrackedOrders {
  orders: readonly TrackedOrder[];
  isLoading: boolean;
  error: string;
}

/** A buyer's orders of one catalog, as the cloud knows them at the moment. */
export function useTrackedOrders(catalogId: string) {
  const [shown, setShown] = useState<TrackedOrders>({ orders: [], isLoading: false, error: "" });
  const lastQuestion = useRef(0);

  /** Only what was asked last is shown. */
  async function ask(answer: () => Promise<Partial<TrackedOrders>>): Promise<void> {
    const question = ++lastQuestion.current;
    setShown((before) => ({ ...before, isLoading: true, error: "" }));
    const change = await answer();
    if (question === lastQuestion.current) setShown((before) => ({ ...before, ...change, isLoading: false }));
  }

  /** Those that this device sent. Gives them. */
  async function loadRemembered(): Promise<readonly TrackedOrder[]> {
    let orders: readonly TrackedOrder[] = [];
    await ask(async () => {
      await rememberUnansweredOrders(catalogId);
      const references = readCatalogOrderTrackingRefs(catalogId);
      if (references.length === 0) return { orders };
      try {
        const answer = await buyersClient.orderTrackingRemembered<TrackedOrder>({ catalogId, references });
        orders = asArray(answer.orders);
        if (answer.validSessionIds) forgetUnknownOrders(catalogId, references, answer.validSessionIds);
        return { orders };
      } catch {
        return { error: "No pudimos actualizar tus pedidos en este momento. Intenta nuevamente." };
      }
    });
    return orders;
  }

  return {
    ...shown,
    loadRemembered,
    search: (query: string) =>
      ask(async () => {
        // Of those that this device sent, the cloud tells all also when they are searched for.
        const references = readCatalogOrderTrackingRefs(catalogId);
        try {
          const answer = await buyersClient.orderTrackingSearch<TrackedOrder>({ catalogId, query, references });
          const orders = asArray(answer.orders);
          const isFound = orders.length > 0;
          return { orders, error: isFound ? "" : "No se encontraron compras online con la referencia de busqueda." };
        } catch (failure) {
          return { orders: [], error: readRefusal(failure) || "No fue posible consultar el pedido." };
        }
      }),
    /** They may have paid after all, on another page. Then the order says so. */
    async returnToGateway({ sessionId }: TrackedOrder): Promise<void> {
      let isDecided = false;
      await ask(async () => {
        const own = readCatalogOrderTrackingRefs(catalogId).find((reference) => reference.sessionId === sessionId);
        try {
          const accessToken = own?.accessToken ?? "";
          const { session } = await buyersClient.status<CheckoutStartResult>({ sessionId, accessToken });
          isDecided = session.status !== "pending_gateway";
          if (!isDecided) await launchCatalogCheckout(session.checkout);
          return {};
        } catch (failure) {
          return {
            error: readRefusal(failure) || "No se pudo abrir la pasarela. Revisa tu conexión e intenta de nuevo.",
          };
        }
      });
      if (isDecided) await loadRemembered();
    },
  };
}

/** One that waits for its gateway isn't theirs: the gateway never opened. */
async function rememberUnansweredOrders(catalogId: string): Promise<void> {
  const find = async (accessToken: string) => {
    const { session } = await buyersClient.status<CheckoutStartResult>({ accessToken });
    const order = { sessionId: session.id, accessToken };
    if (session.status !== "pending_gateway") rememberCatalogOrderTrackingRef(catalogId, order);
  };
  await Promise.allSettled(listUnansweredOrders(catalogId).map(find));
}

/** What the buyer has ordered since the cloud was asked stays. */
function forgetUnknownOrders(
  catalogId: string,
  asked: readonly CatalogOrderTrackingRef[],
  validSessionIds: readonly string[],
): void {
  const askedIds = asked.map(({ sessionId }) => sessionId);
  const knownIds = readCatalogOrderTrackingRefs(catalogId).map(({ sessionId }) => sessionId);
  const newIds = knownIds.filter((sessionId) => !askedIds.includes(sessionId));
  pruneCatalogOrderTrackingRefs(catalogId, [...validSessionIds, ...newIds]);
}
