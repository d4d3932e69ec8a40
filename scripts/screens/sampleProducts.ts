/*
 * Gives all drawn screens the same goods, so that a product has one price and one look in each
 * picture. The order matters: the screens take the first six, seven or eight entries, and the sale
 * takes those with inCart.
 */
import {
  Apple,
  Beef,
  Candy,
  Carrot,
  Coffee,
  Croissant,
  CupSoda,
  Egg,
  type LucideIcon,
  Milk,
  Wheat,
} from "lucide-react";

export interface SampleProduct {
  /**
   * Also the key in the lists, so no two products may share it.
   */
  name: string;
  /**
   * Ready to show and never reckoned with; totals on the screens are separate texts.
   */
  price: string;
  /**
   * Written with a decimal comma, as in 4,5. The inventory reads the number at its start to mark
   * low stock.
   */
  stock: string;
  /** How many the customer at the counter takes. */
  inCart?: number;
  Icon: LucideIcon;
  tone: [ground: string, ink: string];
}

/** A shop that doesn't exist. */
export const PRODUCTS: SampleProduct[] = [
  {
    name: "Café de origen 500 g",
    price: "$ 18.500",
    stock: "24",
    inCart: 2,
    Icon: Coffee,
    tone: ["#e8e3dd", "#7c4a1e"],
  },
  { name: "Pan campesino", price: "$ 7.990", stock: "12", inCart: 1, Icon: Croissant, tone: ["#f3e8e1", "#b45309"] },
  { name: "Leche entera 1 L", price: "$ 4.800", stock: "4", Icon: Milk, tone: ["#dfe7fb", "#1d4ed8"] },
  { name: "Manzana roja", price: "$ 1.800", stock: "58", inCart: 3, Icon: Apple, tone: ["#f6e0e0", "#b91c1c"] },
  { name: "Huevos AA x 30", price: "$ 19.900", stock: "2", Icon: Egg, tone: ["#f1e7e0", "#a16207"] },
  { name: "Harina de maíz 1 kg", price: "$ 3.900", stock: "41", Icon: Wheat, tone: ["#f5ecdf", "#b45309"] },
  { name: "Chocolate de mesa", price: "$ 8.700", stock: "17", inCart: 1, Icon: Candy, tone: ["#e6e0dc", "#6b3a17"] },
  { name: "Carne molida", price: "$ 22.900 / kg", stock: "4,5", Icon: Beef, tone: ["#f6e0e2", "#be123c"] },
  { name: "Gaseosa 1,5 L", price: "$ 6.500", stock: "30", Icon: CupSoda, tone: ["#dde8f1", "#0369a1"] },
  { name: "Zanahoria", price: "$ 2.400", stock: "22", Icon: Carrot, tone: ["#fbe7df", "#c2410c"] },
];
