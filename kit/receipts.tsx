/*
 * Prints one fixed sale on the paper size whose button is pressed. The sale never changes, so
 * differences between two printouts come from the paper size alone.
 */
import { printReceipt } from "../src/sales/receipts/paper/printReceipt";
import { RECEIPT_PAPER_SIZES } from "../src/sales/receipts/paper/printSettings";
import type { ReceiptPaperSize, ReceiptSection } from "../src/sales/receipts/receipt";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { Section } from "./Section";

/** A sale with everything that needs more than one line. */
const SALE: ReceiptSection = {
  title: "Pedido #10482",
  customerName: "María Fernanda Rodríguez Castañeda",
  paymentMethod: "Mixto",
  paymentBreakdown: [
    { method: "Efectivo", amount: 50_000 },
    { method: "Transferencia", amount: 46_100 },
  ],
  items: [
    { name: "Café molido 500 g", quantity: 2, price: 24_500 },
    {
      name: "Detergente líquido para ropa de color, lavanda, 3 litros",
      quantity: 1,
      price: 42_900,
      unitDiscountAmount: 3_000,
    },
    {
      name: "Empanada de carne",
      quantity: 3,
      price: 3_500,
      details: ["Con ají", "Sin cebolla", "Para llevar en cajas separadas"],
    },
  ],
  subtotal: 102_400,
  discountAmount: 10_240,
  discountPercent: 10,
  cardSurchargeAmount: 3_940,
  cardSurchargePercent: 4,
  total: 96_100,
};

/**
 * Passes the amounts of `SALE` on as written, so they have to agree by hand. The items make 49,000
 * + 42,900 + 10,500 = 102,400. Less the discount of 10,240 and plus the surcharge of 3,940, that
 * is 96,100, which the payments of 50,000 and 46,100 cover exactly.
 */
function printSale(receiptPaperSize: ReceiptPaperSize): void {
  // `void` marks that the promise is deliberately not awaited, so the click handler returns at
  // once.
  void printReceipt({
    sections: [SALE],
    settings: {
      receiptPaperSize,
      receiptFooterText: "Gracias por su compra.\nCambios con este recibo hasta en 8 días.",
    },
    storeName: "Tienda Doña Marta",
    storeAddress: "Calle 45 # 12-30, Bucaramanga",
    storeLogo: "",
  });
}

/**
 * The buttons come from the list of paper sizes, so a size added there gets its button here.
 */
export function Receipts() {
  return (
    <Section title="Recibos">
      <div className="grid grid-cols-2 gap-2">
        {RECEIPT_PAPER_SIZES.map(({ value, label }) => (
          <QuorviSecondaryButton key={value} onClick={() => printSale(value)}>
            {label}
          </QuorviSecondaryButton>
        ))}
      </div>
    </Section>
  );
}
