import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { describeWay, readDeliveryDetails } from "./deliveryDetails";

const read = (order: object) => readDeliveryDetails(readRestaurantOrder({ restaurantSource: "delivery", ...order }));

test("the place on the map is the guest's own point, or else their address", () => {
  const address = " Calle 53 # 17-40 ";
  const findPlace = (customerLocation: object) => {
    const { mapUrl } = read({ restaurantDelivery: { address, customerLocation } });
    return new URL(mapUrl).searchParams.get("query");
  };
  expect(findPlace({ latitude: "4.65", longitude: -74.1 })).toBe("4.65,-74.1");
  expect(findPlace({ latitude: 91, longitude: -74.1 })).toBe("Calle 53 # 17-40");
  expect(findPlace({ latitude: "", longitude: "" })).toBe("Calle 53 # 17-40");
  expect(read({}).mapUrl).toBe("");
});

test.each([
  { customerPhone: "+57 (300) 123+4567", dialString: "+573001234567" },
  { customerSnapshot: { phone: "309 441 0286" }, dialString: "3094410286" },
  { customerPhone: "30012", dialString: "" },
])("$dialString is called", ({ dialString, ...order }) => {
  expect(read(order).dialString).toBe(dialString);
});

test.each([
  {
    restaurantDelivery: { distanceKm: 2.4, estimatedMinutes: { min: 25, max: 35 } },
    way: "2,4 km · 25–35 min · $ 6.000",
  },
  { way: "$ 6.000" },
])("the way that is known: $way", ({ way, ...order }) => {
  expect(describeWay(read({ shipping: 6_000, ...order })).replace(/\s/g, " ")).toBe(way);
});

test("an order that nobody has taken care of yet says so", () => {
  const { statusLabel, courierName, distanceKm, fee, steps } = read({ shipping: { amount: 6_000 } });
  expect([statusLabel, courierName, distanceKm, fee, steps]).toEqual(["Sin domiciliario", "", 0, 6_000, []]);
  const [step] = read({ restaurantDelivery: { history: [{ type: "extraviado" }] } }).steps;
  expect(step).toMatchObject({ label: "extraviado", who: "Equipo del restaurante" });
});
