import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { KitchenStation } from "../kitchen/stations";
import { type RestaurantOrder, readRestaurantOrder } from "./restaurantOrder";

interface KnownOrder {
  answered: string;
  order: RestaurantOrder;
}

/** More than a day's. */
const MOST_KNOWN = 1_000;

/**
 * Reads one answer after the other. An order that says the same as before is the same one: its card isn't drawn again. To write
 * down what came takes a tenth of the time of looking through it.
 */
export function createOrderReader() {
  const known = new Map<string, KnownOrder>();
  let knownStations = "";
  return (answers: readonly unknown[], stations: readonly KitchenStation[] = []): RestaurantOrder[] => {
    const stationTexts = JSON.stringify(stations);
    if (stationTexts !== knownStations || known.size > MOST_KNOWN) known.clear();
    knownStations = stationTexts;
    return answers.map((answer) => {
      const answered = JSON.stringify(answer);
      const id = toText(toFields(answer).id);
      const last = known.get(id);
      if (last?.answered === answered) return last.order;
      const order = readRestaurantOrder(answer, stations);
      known.set(id, { answered, order });
      return order;
    });
  };
}
