import { act } from "react";
import { expect, test, vi } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { useOpenRestaurant } from "./useOpenRestaurant";

const show = prepareTestPage();
const showNotification = vi.fn();
const forms: Record<string, object> = { fogon: { restaurant: { diningRooms: [] } }, shop: { restaurant: {} } };
let open: ReturnType<typeof useOpenRestaurant>;

function Restaurant({ id }: { id: string }) {
  open = useOpenRestaurant({
    change: (patch) => {
      const form = forms[id] as { businessType: string; restaurant: Fields; catalogPickupEnabled: boolean };
      forms[id] = { ...form, ...(typeof patch === "function" ? patch(form) : patch) };
    },
    showNotification,
  });
  return null;
}

test("an answer that comes after another store was opened changes neither of them, and tells nobody", () => {
  show(<Restaurant key="fogon" id="fogon" />);
  const early = open;
  act(() => early.updateRestaurant({ operatingModel: "cafe_bakery" }));
  const settings = {
    enabled: true,
    pilotVersion: "restaurant-orders-v1",
    diningRooms: [],
    operatingModel: "cafe_bakery",
  };
  const kept = { fogon: { businessType: "restaurant", restaurant: settings }, shop: { restaurant: {} } };
  expect(forms).toEqual(kept);
  show(<Restaurant key="shop" id="shop" />);
  early.updateRestaurant({ productGastronomyProfiles: [{ productId: "soup" }] });
  early.switchPickup(false);
  early.showNotification("Agotado.");
  expect(forms).toEqual(kept);
  expect(showNotification).not.toHaveBeenCalled();
});
