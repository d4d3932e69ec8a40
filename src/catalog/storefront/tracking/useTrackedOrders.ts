import { useRef, useState } from "react";
import { buyersClient } from "../../../core/backend/buyersClient";
import { launchCatalogCheckout } from "../../../core/backend/checkoutLaunchers";
import { readRefusal } from "../../../core/backend/refusals";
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

/** A buyer's orders of one catalog, as the cloud knows them at the moment. */
export function useTrackedOrders(catalogId: string) {
  // The windows ask for them as soon as they stand: until then nobody reads that there are none.
  const [shown, setShown] = useState<TrackedOrders>({ orders: [], isLoading: true, error: "" });
  const lastQuestion = useRef(0);

  /** Only what was asked last is shown. */
  async function ask(answer: () => Promise<Partial<TrackedOrders>>): Promise<void> {
    const question = ++lastQuestion.current;
    setShown((before) => ({ ...before, isLoading: true, error: "" }));
    const change = await answer();
    if (question === lastQuestion.current) setShown((before) => ({ ...before, ...change, isLoading: false }));
  }

  /** Those that this device sent. Gives them, unless the cloud can't be reached. */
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
