import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { normalizeRestaurantAggregators } from "../settings/aggregators";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import RestaurantAggregatorSettingsSection from "./RestaurantAggregatorSettingsSection";

const cloud = vi.hoisted(() => ({ restaurantAggregatorReadiness: vi.fn() }));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

const show = prepareTestPage();
const products = ["soup", "beer"].map((id) => ({ id, name: id })) as InventoryProduct[];
let stored: unknown;

function Section() {
  const [restaurant, setRestaurant] = useState<{ aggregators?: unknown }>({});
  stored = restaurant.aggregators;
  const updateRestaurant = (patch: object) => setRestaurant((before) => ({ ...before, ...patch }));
  const hub = { restaurant, updateRestaurant, products, account: {}, showNotification: () => {} };
  return <RestaurantAggregatorSettingsSection hub={hub as unknown as RestaurantHub} />;
}

test("each dish is mapped once by itself; a half row stays in sight and isn't saved", async () => {
  show(<Section />);
  for (let press = 0; press < 3; press++) click(findButton("Mapear"));
  const ids = () => [...document.querySelectorAll<HTMLInputElement>('[placeholder^="ID externo"]')];
  expect(ids()).toHaveLength(2);
  insert(ids()[0] as HTMLInputElement, " r 1 ");
  expect(normalizeRestaurantAggregators(stored).providers[0]?.mappings).toEqual([
    { providerProductId: "r 1", productId: "soup" },
  ]);
  expect(ids()).toHaveLength(2);

  const duplicateProviderIds = ["r 1"];
  const rappi = { id: "rappi", connectionStatus: "provider_onboarding_required", mappingCoveragePercent: 50 };
  cloud.restaurantAggregatorReadiness.mockResolvedValue({
    readiness: { providers: [{ ...rappi, duplicateProviderIds, ready: false }] },
  });
  await act(async () => findButton("Verificar preparación guardada").click());
  const states = [...document.querySelectorAll('[role="status"]')].map(({ textContent }) => textContent);
  expect(states).toEqual(["Falta que la plataforma lo apruebe · Cobertura 50%Hay IDs externos duplicados."]);
  click(findButton("Quitar mapeo"));
  expect(find("section").querySelectorAll('[placeholder^="ID externo"]')).toHaveLength(1);
});
