import { useState } from "react";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { CardList } from "../../ui/longList/CardList";
import { PageHead } from "../../ui/PageHead";
import { filterRestaurantOrderQueue } from "../orders/orderQueue";
import type { OperationsBoardProps } from "./boardProps";
import type { OperationArea } from "./boardView";
import { areaSources, countOpenOrders, listAllowedAreas, RESTAURANT_OPERATION_VIEWS } from "./operationAreas";

/** The restaurant's work as it goes on: a queue for each kind of it. It asks the cloud for nothing by itself. */
export default function RestaurantOperationsBoard({ orders = [], capabilities }: OperationsBoardProps) {
  const [chosenArea, setArea] = useState<OperationArea>("cashier");
  const areas = listAllowedAreas(capabilities);
  const area = areas.find(({ id }) => id === chosenArea) ?? areas[0] ?? RESTAURANT_OPERATION_VIEWS[0];
  if (!area) return null;
  const counts = countOpenOrders(orders);
  const queue = filterRestaurantOrderQueue(orders, areaSources[area.id]);
  return (
    <main data-quorvi-restaurant-operations="true">
      <PageHead over="Quorvi Restaurantes" icon={area.icon} title={area.title} text={area.description} />
      <QuorviTabs
        aria-label="Área de operación"
        value={area.id}
        onChange={setArea}
        options={areas.map(({ id, icon, label }) => ({ value: id, icon, label, count: counts[areaSources[id]] }))}
      />
      {queue.length === 0 && <EmptyPlace title={area.emptyText} />}
      <CardList items={queue} readKey={({ id }) => id}>
        {({ tableLabel, customerName, orderNumber }) => <h3>{tableLabel || customerName || orderNumber}</h3>}
      </CardList>
    </main>
  );
}
