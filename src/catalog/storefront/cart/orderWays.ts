import { normalizeCatalogWholesaleSettings } from "../../../goods/model/wholesaleSettings";
import type { CatalogModes } from "../../catalogModes";
import type { OrderingModes } from "../../orderingModes";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { countCartUnits, isWholesaleOnlinePaymentAllowed } from "../../wholesaleItems";
import type { CatalogCartLine } from "./catalogCartLine";

interface OrderedCart {
  catalog: StorefrontCatalog;
  modes: CatalogModes;
  ordering: OrderingModes;
  lines: readonly CatalogCartLine[];
  /** True when a restaurant's guest fetches the order. */
  isFetched: boolean;
}

interface OrderWays {
  canPayOnline: boolean;
  /** The texts that replace the payment. If there are several, the first is their heading. */
  paymentHindrance: string[];
}

/** Decides whether this cart can be paid here. Any other cart is settled with the store. */
export function describeOrderWays({ catalog, modes, ordering, lines, isFetched }: OrderedCart): OrderWays {
  const { isRestaurant, isWholesale } = modes;
  const { paymentsEnabled, whatsappEnabled, takesPickupPayments, menu, isPending, serviceChannel } = ordering;
  if (isPending) return { canPayOnline: false, paymentHindrance: [] };
  if (isFetched && !takesPickupPayments) return { canPayOnline: false, paymentHindrance: [] };
  // Without a price for deliveries, guests pay here only for what they fetch.
  const paysToFetch = takesPickupPayments && (isFetched || serviceChannel !== "delivery");
  if (paymentsEnabled && isRestaurant && !paysToFetch && !menu?.settings.deliveryPricing.enabled) {
    return { canPayOnline: false, paymentHindrance: ["El restaurante acuerda el domicilio contigo antes del pago."] };
  }
  if (!isRestaurant && lines.some(({ madeToOrder }) => madeToOrder)) {
    const waiting = "Este producto puede tardar en estar listo dependiendo de la disponibilidad de la tienda";
    const consequence = whatsappEnabled
      ? ", por eso tu pedido no puede pagarse en línea, hazlo por WhatsApp"
      : " y no admite pago en línea.";
    return { canPayOnline: false, paymentHindrance: ["Pedido por encargo", waiting + consequence] };
  }
  const wholesale = normalizeCatalogWholesaleSettings(catalog);
  if (!isWholesale || isWholesaleOnlinePaymentAllowed(lines, wholesale)) {
    return { canPayOnline: paymentsEnabled, paymentHindrance: [] };
  }
  const { onlinePaymentsEnabled, minimumQuantity } = wholesale;
  const missing = minimumQuantity - countCartUnits(lines);
  const hindrance =
    paymentsEnabled && onlinePaymentsEnabled
      ? `El pago en linea se habilita desde ${minimumQuantity} unidades. Agrega ${missing} mas al carrito.`
      : "Esta tienda recibe los pedidos mayoristas por WhatsApp.";
  return { canPayOnline: false, paymentHindrance: [hindrance] };
}
