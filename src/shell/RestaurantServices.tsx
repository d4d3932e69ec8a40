import { useKeptOperations } from "./services/keptOperations";
import { useOperationSignal } from "./services/operationSignal";

/** What goes on in a restaurant on whatever page its staff are. */
export default function RestaurantServices(): null {
  useKeptOperations();
  useOperationSignal();
  return null;
}
