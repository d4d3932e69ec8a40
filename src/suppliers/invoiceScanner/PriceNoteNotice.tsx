/** Says why a credit note that lowers a price moves no stock. */
export function PriceNoteNotice() {
  return (
    <p className="rounded-control bg-info-ground px-3 py-2 text-info">
      Esta nota rebaja el precio: no sale mercancía. La deuda con el proveedor no cambia aquí.
    </p>
  );
}
