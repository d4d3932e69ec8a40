/** A place where payments arrive: the cash box, the card terminal, or a bank account of the store. */
export interface PaymentWallet {
  id: string;
  name: string;
  method: "Efectivo" | "Transferencia" | "Tarjeta" | (string & {});
  color: string;
  iconLabel: string;
  imageDataUrl: string;
  imageUrl: string;
}
