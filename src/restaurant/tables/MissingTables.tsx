import { EmptyPlace } from "../../ui/EmptyPlace";
import type { TableList } from "../settings/hub/useTableList";

/** Stands in place of the tables until they are loaded, so that nobody reads that there are none. */
export function MissingTables({ list }: { list: TableList }) {
  if (list.status === "loading") return <EmptyPlace text="Consultando mesas…" />;
  return (
    <EmptyPlace
      title="No fue posible consultar las mesas."
      text="Revisa la conexión e inténtalo de nuevo."
      action={{ label: "Reintentar", open: () => list.load() }}
    />
  );
}
