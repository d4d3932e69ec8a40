/*
 * Builds the features section from a list that pairs a text and an icon with a screenshot. Each
 * entry becomes a card, and its place in the list decides the direction and delay written on it.
 * The string is complete once the module has loaded.
 */
import "./features.css";
import { type IconName, icon } from "../icons";
import { type Screenshot, screenshot } from "./screenshots";

/**
 * The name picks the icon and the screen picks the screenshot. Both are typed as known names, so a
 * misspelt one fails at compile time.
 */
interface Feature {
  name: IconName;
  title: string;
  text: string;
  screen: Screenshot;
}

const FEATURES: Feature[] = [
  {
    name: "package",
    title: "Inventario y existencias",
    text: "Productos, variantes, costos y precios en orden, con alertas cuando algo se está acabando y el rastro de cada movimiento.",
    screen: "inventory",
  },
  {
    name: "shoppingCart",
    title: "Ventas sin enredos",
    text: "Arma el carrito, aplica descuentos, recibe varios medios de pago y entrega el recibo.",
    screen: "sale",
  },
  {
    name: "users",
    title: "Clientes y fiados",
    text: "El historial de cada cliente, lo que te debe y sus cuotas, siempre a la mano.",
    screen: "menu",
  },
  {
    name: "wallet",
    title: "Las finanzas de tu negocio",
    text: "Ventas, capital, utilidad, gastos y movimientos de dinero, con reportes para tus cuentas.",
    screen: "finance",
  },
  {
    name: "clipboardList",
    title: "Pedidos bajo control",
    text: "Encargos a la medida, abonos y seguimiento hasta la entrega.",
    screen: "orders",
  },
  {
    name: "store",
    title: "Un catálogo para compartir",
    text: "Muestra tus productos con claridad y recibe los pedidos de tus clientes.",
    screen: "catalog",
  },
];

/**
 * Even positions get left and no delay, odd ones right and 90 milliseconds. Position 0 therefore
 * yields left with 0ms and position 3 right with 90ms, and inserting an entry flips those after
 * it.
 */
const renderFeature = ({ name, title, text, screen }: Feature, position: number) => `
  <article class="feature" data-reveal="${position % 2 ? "right" : "left"}" style="--reveal-delay:${position % 2 ? 90 : 0}ms">
    <div class="feature__text">
      <span class="feature__icon">${icon(name, 22)}</span>
      <h3>${title}</h3>
      <p>${text}</p>
    </div>
    <div class="feature__screen">${screenshot(screen, 220)}</div>
  </article>`;

/**
 * The id is the target of the links to Funciones in the header, the mobile menu and the footer.
 */
export const features = `
<section class="section" id="funciones">
  <header class="section__intro" data-reveal="left">
    <p class="eyebrow">Todo en un solo lugar</p>
    <h2>Lo que tu negocio necesita cada día está en Quorvi</h2>
    <p>Estas vistas muestran la interfaz real de la aplicación.</p>
  </header>
  <div class="features">${FEATURES.map(renderFeature).join("")}</div>
</section>`;
