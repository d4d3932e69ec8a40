import { useRef, useState } from "react";
import { buyersClient } from "../../../core/backend/buyersClient";
import { launchCatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { explainNoAnswer, readRefusal } from "../../../core/backend/refusals";
import { asArray } from "../../../core/rules/text";
import type { CheckoutStartResult } from "../checkout/checkoutRecords";
import { findOrderAccess, readCatalogOrderTrackingRefs } from "./orderReferences";
import { formatTrackingDate } from "./orderTexts";
import { loadOwnOrders, readKeptOrders } from "./ownOrders";
import type { TrackedOrder } from "./trackedOrder";

interface TrackedOrders {
  orders: readonly TrackedOrder[];
  isLoading: boolean;
  error: string;
}

/** Loads a buyer's orders in one catalog with their present state. */
export function useTrackedOrders(catalogId: string) {
  // Loading from the start, because the windows request the orders at once. Otherwise buyers would first read that
  // there are none.
  const [shown, setShown] = useState<TrackedOrders>({ orders: [], isLoading: true, error: "" });
  const lastQuestion = useRef(0);

  /** Runs a request. Only the result of the latest one is shown. */
  async function ask(answer: () => Promise<Partial<TrackedOrders>>): Promise<void> {
    const question = ++lastQuestion.current;
    setShown((before) => ({ ...before, isLoading: true, error: "" }));
    const change = await answer();
    if (question === lastQuestion.current) setShown((before) => ({ ...before, ...change, isLoading: false }));
  }

  /** Loads the orders that this device sent. Returns an empty list if the cloud can't be reached. */
  async function loadRemembered(): Promise<readonly TrackedOrder[]> {
    let orders: readonly TrackedOrder[] = [];
    await ask(async () => {
      try {
        orders = await loadOwnOrders(catalogId);
        return { orders };
      } catch {
        return describeLostLine(readKeptOrders(catalogId));
      }
    });
    return orders;
  }

  return {
    ...shown,
    loadRemembered,
    search: (query: string) =>
      ask(async () => {
        // With these references, the cloud returns all details of orders that this device sent.
        const references = readCatalogOrderTrackingRefs(catalogId);
        try {
          const answer = await buyersClient.orderTrackingSearch<TrackedOrder>({ catalogId, query, references });
          const orders = asArray(answer.orders);
          const isFound = orders.length > 0;
          return { orders, error: isFound ? "" : "No se encontraron compras online con la referencia de busqueda." };
        } catch (failure) {
          return { orders: [], error: readRefusal(failure) || explainNoAnswer("No fue posible consultar el pedido.") };
        }
      }),
    /** Opens the gateway's page again. If the buyer has already paid on another page, the order shows that instead. */
    async returnToGateway({ sessionId }: TrackedOrder): Promise<void> {
      let isDecided = false;
      await ask(async () => {
        try {
          const accessToken = findOrderAccess(catalogId, sessionId);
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

function describeLostLine({ orders, readAt }: ReturnType<typeof readKeptOrders>): Partial<TrackedOrders> {
  const error = "No pudimos actualizar tus pedidos en este momento. Intenta nuevamente.";
  if (orders.length === 0) return { error };
  const time = formatTrackingDate(new Date(readAt).toISOString());
  return { orders, error: `${error} Ves lo último que supimos, del ${time}: puede haber cambiado.` };
}
