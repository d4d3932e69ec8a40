/*
 * Builds the download section: a direct Android download beside a drawn phone, followed by a card
 * for each way to install or open the application. The cards come from a list whose links are
 * finished markup, so the renderer only adds the icon, the texts and a delay. All of it is
 * evaluated when the module loads, so the list, the renderer and the phone must be defined before
 * the exported template.
 */
import "./downloads.css";
import { playListingUrl } from "../../core/settings/deploymentSettings";
import { type IconName, icon } from "../icons";
import { escapeLandingText } from "../landingMarkup";

/**
 * The name selects the icon and is not shown, while the link is a complete anchor, because some
 * cards open a new tab and others stay on this site.
 */
interface Platform {
  name: IconName;
  title: string;
  text: string;
  link: string;
}

const PLATFORMS: Platform[] = [
  {
    name: "play",
    title: "Google Play",
    text: "Instálala desde la tienda de tu Android y recibe allí las versiones nuevas.",
    link: `<a href="${escapeLandingText(playListingUrl)}" target="_blank" rel="noopener noreferrer">Abrir Google Play${icon("externalLink", 16)}</a>`,
  },
  {
    name: "smartphone",
    title: "iPhone y iPad",
    text: "Ábrela en Safari y agrégala a la pantalla de inicio.",
    link: `<a href="/login?install=ios">Abrir en iPhone${icon("arrowRight", 16)}</a>`,
  },
  {
    name: "monitor",
    title: "Computador",
    text: "Ábrela en el navegador y crea un acceso directo en Windows, Mac o Linux.",
    link: `<a href="/login?install=windows">Abrir en computador${icon("arrowRight", 16)}</a>`,
  },
];

/**
 * The delay grows with the place in the list, so the three cards get 0, 80 and 160 milliseconds.
 * Reordering the list moves the delays with the positions, not with the cards.
 */
const renderPlatform = ({ name, title, text, link }: Platform, position: number) => `
  <article class="platform" data-reveal="up" style="--reveal-delay:${position * 80}ms">
    ${icon(name, 24)}<h3>${title}</h3><p>${text}</p>${link}
  </article>`;

/**
 * The greeting, sales and prices are fixed sample text, not data from a business. The group role
 * and label present the drawing as one unit.
 */
const phone = `
<div class="greeting-phone" role="group" aria-label="Vista móvil de Quorvi">
  <p>Hola, Ana<b>La Esquina</b></p>
  <p class="greeting-phone__total">Ventas del día<b>$ 612.400</b></p>
  <ul>
    <li>${icon("plus", 18)}Nueva venta</li>
    <li>${icon("package", 18)}Inventario</li>
    <li>${icon("users", 18)}Clientes</li>
    <li>${icon("chartColumn", 18)}Reportes</li>
  </ul>
  <p class="greeting-phone__recent"><span>Café de origen 500 g</span><b>$ 18.500</b></p>
  <p class="greeting-phone__recent"><span>Pan campesino</span><b>$ 7.990</b></p>
</div>`;

export const downloads = `
<section class="section" id="descargas">
  <header class="section__intro" data-reveal="left">
    <p class="eyebrow">Descargas</p>
    <h2>Instala Quorvi o ábrela en pocos pasos</h2>
  </header>
  <div class="download" data-reveal="up">
    <div>
      <p class="badge">Android · descarga directa</p>
      <h3>Quorvi en tu Android, ya</h3>
      <p>La APK oficial se descarga desde esta página, que también tiene siempre la versión más nueva.</p>
      <ul class="checks">
        <li>${icon("check", 18)}Archivo oficial</li>
        <li>${icon("check", 18)}Instalación directa en Android</li>
        <li>${icon("check", 18)}Acceso rápido al punto de venta</li>
      </ul>
      <a class="button button--primary" href="/downloads/quorvi-android.apk" download>${icon("download", 18)}Descargar para Android</a>
      <p class="note">Android puede pedirte permiso para instalar desde el navegador.</p>
    </div>
    ${phone}
  </div>
  <div class="platforms">${PLATFORMS.map(renderPlatform).join("")}</div>
</section>`;
