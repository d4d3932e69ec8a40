import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { readTrimmed } from "../kitchen/stations";

/** Platforms that send a restaurant the orders of their own customers. */
export const restaurantAggregatorProviders = [
  {
    id: "rappi",
    label: "Rappi",
    description: "Integración POS directa mediante alta y credenciales de Rappi.",
  },
  {
    id: "generic_bridge",
    label: "Puente externo",
    description: "Contrato para un agregador autorizado que centralice varias plataformas.",
  },
] as const;

/** Links a product of the platform to one of the restaurant's. */
export interface AggregatorMapping {
  providerProductId: string;
  productId: string;
}

export interface RestaurantAggregator {
  id: (typeof restaurantAggregatorProviders)[number]["id"];
  /** The restaurant has asked to be connected. */
  requested: boolean;
  externalStoreId: string;
  mappings: AggregatorMapping[];
}

export interface RestaurantAggregatorSettings {
  contractVersion: "restaurant-aggregators-v1";
  /** One entry for each platform, whether or not the restaurant uses it. */
  providers: RestaurantAggregator[];
}

export const MOST_MAPPINGS = 500;

interface ReadOptions {
  /** Keeps incomplete rows, for a form that is being filled in. */
  preserveIncomplete?: boolean;
}

export function normalizeRestaurantAggregators(
  stored: unknown,
  { preserveIncomplete = false }: ReadOptions = {},
): RestaurantAggregatorSettings {
  const known = asArray(toFields(stored).providers).map(toFields);
  return {
    contractVersion: "restaurant-aggregators-v1",
    providers: restaurantAggregatorProviders.map(({ id }) => {
      const provider = toFields(known.find((entry) => toText(entry.id).trim() === id));
      const mappings = asArray(provider.mappings).slice(0, MOST_MAPPINGS).map(readMapping);
      return {
        id,
        requested: provider.requested === true,
        externalStoreId: readTrimmed(provider.externalStoreId, 120),
        mappings: preserveIncomplete ? mappings : mappings.filter(isComplete),
      };
    }),
  };
}

function readMapping(stored: unknown): AggregatorMapping {
  const mapping = toFields(stored);
  return {
    providerProductId: readTrimmed(mapping.providerProductId, 160),
    productId: readTrimmed(mapping.productId, 120),
  };
}

const isComplete = ({ providerProductId, productId }: AggregatorMapping) =>
  providerProductId !== "" && productId !== "";
