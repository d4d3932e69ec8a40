/*
 * Builds the top of the home page as HTML strings when the module loads: the hero section, a rail
 * of module names and a row of benefits. The lists become markup through `map` and `join`, the two
 * mock-ups are finished strings of their own, and the exported `hero` puts them together. The
 * texts go into the markup unescaped, so they have to stay constants written here. Nothing reacts
 * to the user in this code; the `data-reveal` attributes are picked up later by `revealOnScroll`.
 */
import "./hero.css";
import "./mockUps.css";
import "./capabilities.css";
import { brandMark } from "../brandMark";
import { type IconName, icon } from "../icons";
import { screenshot } from "./screenshots";

/**
 * The order here is the order in the rail. The names are inserted as markup, so a `&` or `<` in a
 * new one has to be written as an entity.
 */
const MODULES = [
  "Punto de venta",
  "Inventario",
  "Importa catálogos web, PDF o imagen",
  "Clientes",
  "Fiados",
  "Pedidos",
  "Finanzas",
  "Proveedores",
  "Catálogo público",
];

/**
 * The template puts a space between the two texts, so they read as one sentence: "Sigue vendiendo
 * aunque se caiga la conexión." The completion therefore starts in lower case and without a space.
 */
const BENEFITS: [icon: IconName, lead: string, completion: string][] = [
  ["layoutDashboard", "Una sola plataforma", "para todo lo que haces en el día."],
  ["wifiOff", "Sigue vendiendo", "aunque se caiga la conexión."],
  ["chartColumn", "Decide mejor", "con tus números al día."],
];

/**
 * Joined with an empty string, because an array in a template literal would put commas between the
 * items. The rail shows this list twice, and the second copy has `aria-hidden` so that screen
 * readers read the modules once.
 */
const moduleChips = MODULES.map((name) => `<li>${icon("check", 16)}${name}</li>`).join("");

/** A picture of the application with an invented store and matching figures. */
const desktopMockUp = `
<div class="desktop" aria-hidden="true">
  <div class="desktop__bar"><span class="desktop__brand">${brandMark}Quorvi</span><span class="desktop__sync">${icon("refreshCw", 12)}Sincronizado</span><b>AT</b></div>
  <ul class="desktop__menu">
    <li class="is-active">${icon("layoutDashboard", 14)}Resumen</li>
    <li>${icon("shoppingCart", 14)}Ventas</li>
    <li>${icon("package", 14)}Inventario</li>
    <li>${icon("users", 14)}Clientes</li>
    <li>${icon("wallet", 14)}Finanzas</li>
    <li>${icon("store", 14)}Catálogo</li>
  </ul>
  <div class="desktop__content">
    <p class="desktop__title"><b>La Esquina</b><span>Datos de ejemplo</span></p>
    <ul class="tiles">
      <li>Ventas de hoy<b>$ 612.400</b></li>
      <li>Utilidad del mes<b>$ 3.214.000</b></li>
      <li>Pedidos activos<b>7</b></li>
    </ul>
    <div class="chart">
      <p>Últimos siete días</p>
      <ol>${[42, 58, 47, 66, 82, 100, 74]
        .map(
          (height, day) => `<li><i style="--height:${height}%;--rise-delay:${day * 80}ms"></i>${"LMMJVSD"[day]}</li>`,
        )
        .join("")}</ol>
    </div>
    <ul class="list"><li><b>Por agotarse</b></li><li>Huevos AA x 30<span>2</span></li><li>Leche entera 1 L<span>4</span></li></ul>
    <ul class="list"><li><b>Ventas recientes</b></li><li>Marta R.<span>$ 26.500</span></li><li>Julián P.<span>$ 8.900</span></li></ul>
  </div>
</div>`;

/**
 * Today's sales and the 7 orders repeat the figures of `desktopMockUp`, so change them in both. In
 * the path, y grows downwards: the line climbs from 26 at the left edge to 3 at the right.
 * `preserveAspectRatio="none"` lets it stretch to the shape of its box.
 */
const phoneMockUp = `
<div class="phone-mock" aria-hidden="true">
  <p>Ventas de hoy</p>
  <b>$ 612.400</b>
  <em>12 % más que ayer</em>
  <svg viewBox="0 0 100 32" preserveAspectRatio="none"><path d="M0 26 16 22 32 24 48 14 64 17 82 6 100 3"/></svg>
  <ul class="tiles"><li>Productos<b>184</b></li><li>Pedidos<b>7</b></li></ul>
  <div class="phone-mock__bar">${icon("shoppingCart", 16)}${icon("package", 16)}${icon("clipboardList", 16)}${icon("wallet", 16)}</div>
</div>`;

/**
 * The constants above must be declared before this one, since the template reads them at once.
 * None of the three screenshots uses the default `late`, which would load them lazily; `first`
 * also asks for a high priority. The link to `#importar-catalogo` needs the section with that id
 * in `catalogImport`.
 */
export const hero = `
<section class="hero">
  <div class="hero__copy" data-reveal="left">
    <p class="eyebrow">Punto de venta para negocios de verdad</p>
    <h1>Quorvi, la app para manejar tu negocio</h1>
    <p class="lead">Vende, cuida tu inventario, lleva tus clientes y fiados, y revisa tus finanzas. Trae tu catálogo desde una página web, un PDF o una imagen. Hecha para los negocios de Colombia.</p>
    <p class="hero__actions">
      <a class="button button--primary" href="/login">Comenzar gratis</a>
      <a class="button" href="#importar-catalogo">${icon("sparkles", 18)}Importar catálogo</a>
    </p>
    <ul class="proofs">
      <li>${icon("shieldCheck", 18)}Tus datos bajo control</li>
      <li>${icon("wifiOff", 18)}Sigue trabajando sin señal</li>
    </ul>
  </div>
  <div class="hero__visual" data-reveal="right" role="group" aria-label="Vista de Quorvi con información demostrativa">
    ${desktopMockUp}
    ${phoneMockUp}
    <div class="hero__screens" role="group" aria-label="Capturas reales de la aplicación Quorvi">
      ${screenshot("finance", 170, "first")}
      ${screenshot("sale", 170, "first")}
      ${screenshot("inventory", 170, "early")}
    </div>
    <p class="tag">Capturas reales de Quorvi</p>
  </div>
</section>
<section class="rail" aria-label="Módulos disponibles en Quorvi">
  <div class="rail__track"><ul>${moduleChips}</ul><ul aria-hidden="true">${moduleChips}</ul></div>
</section>
<section class="benefits" aria-label="Beneficios principales">
  ${BENEFITS.map(([name, lead, completion]) => `<p>${icon(name, 22)}<span><b>${lead}</b> ${completion}</span></p>`).join("")}
</section>`;
