import { useKeptOperations } from "./services/keptOperations";
import { useOperationSignal } from "./services/operationSignal";

/** Services of a restaurant that run whatever page its staff have open. */
export default function RestaurantServices(): null {
  useKeptOperations();
  useOperationSignal();
  return null;
}
