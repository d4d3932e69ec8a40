import type { InventoryProduct } from "../../goods/model/productRecord";
import type { StockHistoryPage } from "../../goods/stock/stockAudit";
import { deleteStockLot, editStockLot } from "../../goods/stock/stockLotEdits";
import type { ShowNotification } from "../../ui/feedback/notification";
import { StockLotsModal } from "../stock/lots/StockLotsModal";
import type { SaveStockChange } from "../stock/saveStockChange";

export interface StockHistorySource {
  /** Loads who changed a product's stock, cost or prices by hand. Rejects with a message for the person. */
  loadStockHistory: (product: InventoryProduct, cursor: string) => Promise<StockHistoryPage>;
}

interface StockLotsDialogProps extends StockHistorySource {
  /** The product as it was when the dialog opened. */
  opened: InventoryProduct;
  inventory: readonly InventoryProduct[];
  canEdit: boolean;
  saveStockChange: SaveStockChange;
  showNotification: ShowNotification;
  onClose: () => void;
}

/** Shows where the stock of a listed product comes from, always by the product's current state. */
export default function StockLotsDialog(props: StockLotsDialogProps) {
  const { opened, inventory, canEdit, saveStockChange, showNotification, onClose } = props;
  const product = inventory.find(({ id }) => id === opened.id) ?? opened;
  return (
    <StockLotsModal
      product={product}
      canEdit={canEdit}
      onClose={onClose}
      onLoadHistory={(cursor) => props.loadStockHistory(opened, cursor)}
      onSave={async (entry, values) => {
        await saveStockChange(product, (current) => editStockLot(current, entry, values));
        showNotification("Ingreso actualizado. Las ventas anteriores conservan sus costos.");
      }}
      onDelete={async (entry) => {
        await saveStockChange(product, (current) => deleteStockLot(current, entry));
        showNotification("Ingreso eliminado. El saldo restante se descontó del stock.");
      }}
    />
  );
}
