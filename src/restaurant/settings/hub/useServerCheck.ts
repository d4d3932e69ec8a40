import { useEffect, useReducer, useState } from "react";
import { restaurantClient } from "../../../core/backend/backendClients";
import { toFields } from "../../../core/rules/cloudValues";
import { normalizeRestaurantRuntimeCapabilities } from "../../guest/menuContext";

type ServerCapabilities = Pick<
  ReturnType<typeof normalizeRestaurantRuntimeCapabilities>,
  "transactionalOrdering" | "authoritativeDeliveryQuotes" | "advancedOperations"
>;

/** What the cloud offers this restaurant: nothing while it is asked, and nothing without its answer. */
export interface ServerCheck extends ServerCapabilities {
  isChecking: boolean;
  checkAgain: () => void;
}

export function useServerCheck(catalogId: string): ServerCheck {
  const [attempt, checkAgain] = useReducer((count: number) => count + 1, 0);
  const check = `${catalogId}#${attempt}`;
  const [answered, setAnswered] = useState<{ check: string; capabilities: unknown }>();
  useEffect(() => {
    if (!catalogId) return;
    let isCurrent = true;
    void askServer(catalogId).then((capabilities) => isCurrent && setAnswered({ check, capabilities }));
    return () => {
      isCurrent = false;
    };
  }, [catalogId, check]);
  const answer = answered?.check === check ? answered.capabilities : undefined;
  return {
    ...normalizeRestaurantRuntimeCapabilities(answer),
    isChecking: catalogId !== "" && answer === undefined,
    checkAgain,
  };
}

/** Null if the cloud doesn't answer. For the cost of a delivery, only the map's own answer counts. */
async function askServer(catalogId: string): Promise<object | null> {
  const [kitchen, map] = await Promise.all(
    [
      restaurantClient.restaurantRuntimeCapabilities({ catalogId }),
      restaurantClient.restaurantGeoRuntimeCapabilities({ catalogId }),
    ].map((answer) => answer.then(toFields, () => null)),
  );
  const authoritativeDeliveryQuotes = map?.verified === true && map.authoritativeDeliveryQuotes === true;
  return kitchen ? { ...kitchen, authoritativeDeliveryQuotes } : null;
}
