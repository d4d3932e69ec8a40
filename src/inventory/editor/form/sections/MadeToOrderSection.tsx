import { readStored, writeStored } from "../../../../core/runtime/deviceStorage";
import { QuorviCheckbox } from "../../../../ui/controls/QuorviToggles";
import { drawnFor, type FieldProps } from "../drawnFor";
import { FormOption } from "../FormOption";
import type { FormStore } from "../formStore";
import { TaskChecklist } from "../TaskChecklist";

/** The key under which the device stores "1" once somebody has read enough of the notice. */
const INFO_READ_KEY = "velm-made-to-order-info-ok";

const FIELDS = ["madeToOrder", "allowSaleWithoutStock", "madeToOrderChecklist"] as const;

interface MadeToOrderSectionProps extends FieldProps<typeof FIELDS> {
  showNotification: FormStore["showNotification"];
}

export const MadeToOrderSection = drawnFor(FIELDS, function MadeToOrderSection(props: MadeToOrderSectionProps) {
  const { form, change, showNotification } = props;
  const switchMadeToOrder = (madeToOrder: boolean) => {
    if (!madeToOrder) return change({ madeToOrder, allowSaleWithoutStock: false });
    change({ madeToOrder });
    if (readStored(INFO_READ_KEY) === "1") return;
    showNotification(
      "Producto por encargo: puedes decidir si se vende sin stock o si debe respetar material disponible. Desliza este aviso para cerrarlo.",
      "success",
      { label: "No volver\na mostrar", onClick: () => void writeStored(INFO_READ_KEY, "1") },
    );
  };
  return (
    <FormOption
      label="Producto por encargo"
      description="Activa el flujo de produccion, checklist y seguimiento de pedidos por encargo."
      isOn={form.madeToOrder}
      onChange={switchMadeToOrder}
    >
      <QuorviCheckbox
        label="Permitir venta sin stock"
        description="Este campo te permite decidir si el producto por encargo se puede vender aunque no tenga stock. Desactivalo cuando dependa de material limitado. Lo que lleva componentes se vende hasta donde alcancen."
        checked={form.allowSaleWithoutStock}
        onChange={({ target }) => change({ allowSaleWithoutStock: target.checked })}
      />
      <TaskChecklist
        listId="inventory-made-to-order-checklist"
        title="Añadir checklist de tareas a completar para este producto"
        note="Estas tareas se copiaran automaticamente a cada pedido que incluya este producto por encargo."
        emptyNote="Sin tareas predeterminadas. Puedes agregar una checklist ahora o dejar que el pedido se complete manualmente."
        tasks={form.madeToOrderChecklist}
        change={(madeToOrderChecklist) => change({ madeToOrderChecklist })}
      />
    </FormOption>
  );
});
