/*
 * Holds three sections of the home page as HTML strings, exported one by one so that the page can
 * place them separately. They are put together once, when the module loads, from fixed text,
 * icons, one screenshot and the shop drawing. Each section has an `id` as the target of jumps
 * within the page, so renaming one means changing the links to it as well. The `data-reveal`
 * attributes mark what `revealOnScroll` animates; in `catalogImport` the section and both of its
 * columns are marked, and each is revealed by itself.
 */
import "./strengths.css";
import { icon } from "../icons";
import { screenshot } from "./screenshots";
import { shopDrawing } from "./shopDrawing";

/** The sections about Quorvi's strengths: importing a catalog, managing tables, and working without a network. */
export const catalogImport = `
<section class="section split" id="importar-catalogo" data-reveal="up">
  <div data-reveal="left">
    <p class="eyebrow"><span class="badge">Diferencial Quorvi</span>Importación de catálogos</p>
    <h2>Trae tus productos desde una página web, un PDF o una imagen, sin empezar de cero</h2>
    <p>Pega el enlace público de un catálogo, o elige un PDF o una imagen. Quorvi detecta productos, fotos, precios, variantes y opciones, y te los muestra para que los revises antes de que entren al inventario.</p>
    <ul class="checks">
      <li>${icon("check", 18)}<span><b>Detecta y organiza</b> productos, imágenes, precios y categorías.</span></li>
      <li>${icon("check", 18)}<span><b>Tú decides:</b> nada se guarda sin que lo revises.</span></li>
      <li>${icon("check", 18)}<span><b>Menos trabajo a mano:</b> corrige cada producto antes de importarlo.</span></li>
    </ul>
    <a class="button button--primary" href="/login">Importar mi catálogo</a>
  </div>
  <div class="split__screen" data-reveal="right">${screenshot("catalogImport", 272)}</div>
</section>`;

/**
 * The board is a fixed example without behaviour: "Actualizar" is a `span`, so it can't be pressed
 * or focused like a button. Unlike the mock-ups in the hero it isn't hidden from screen readers,
 * and its `aria-label` gives the group a name. The route agrees with the rows above it: the first
 * two steps are done, as one order is received and the other in preparation.
 */
export const restaurants = `
<section class="section split split--reversed" id="restaurantes" data-reveal="up">
  <div>
    <p class="eyebrow"><span class="badge">Quorvi Restaurantes</span>Salón, cocina y caja conectados</p>
    <h2>Una mesa, muchos gustos y un solo pedido claro</h2>
    <p>Cada persona elige en privado desde el código QR de la mesa. Cuando el grupo confirma, una sola comanda llega a la caja y a la cocina, y las cuentas separadas quedan identificadas desde el principio.</p>
    <ul class="checks">
      <li>${icon("qrCode", 18)}<span>Un código QR por mesa, sin instalar otra aplicación.</span></li>
      <li>${icon("receiptText", 18)}<span>Cuentas separadas para quien las pida.</span></li>
      <li>${icon("listChecks", 18)}<span>Estados claros para mesas y domicilios.</span></li>
      <li>${icon("mapPin", 18)}<span>Un menú que lleva la dirección y la ubicación GPS del restaurante.</span></li>
    </ul>
  </div>
  <div class="board" role="group" aria-label="Vista operativa de Quorvi Restaurantes">
    <p class="board__head"><span><b>Mesa 4</b>3 de 3 elecciones listas</span><span class="chip">${icon("refreshCw", 14)}Actualizar</span></p>
    <p class="board__row">${icon("utensils", 18)}<span><b>Pedido compartido</b>2 bandejas paisas, 1 ajiaco</span><em class="is-good">Recibido</em></p>
    <p class="board__row">${icon("receiptText", 18)}<span><b>Cuenta aparte de Sofía</b>1 limonada de coco</span><em class="is-warn">En preparación</em></p>
    <ol class="board__route"><li class="is-done">Recibido</li><li class="is-done">Preparación</li><li>Terminado</li></ol>
  </div>
</section>`;

/**
 * The picture is hidden from screen readers, which lose nothing by it: the paragraph already says
 * that the work goes on and is synchronised later. The drawing is inserted as inline SVG, so it
 * needs no request of its own and the page's styles can reach its shapes.
 */
export const localFirst = `
<section class="section split" id="por-que" data-reveal="up">
  <div>
    <p class="eyebrow">Local primero</p>
    <h2>Se va la señal, tu negocio sigue</h2>
    <p>Quorvi guarda primero en tu celular o computador. Vendes, cobras y consultas como siempre, y todo se sincroniza cuando la conexión regresa.</p>
    <ul class="checks">
      <li>${icon("check", 18)}<span><b>Continuidad:</b> ninguna fila espera por el internet.</span></li>
      <li>${icon("check", 18)}<span><b>Control:</b> tus datos están contigo.</span></li>
    </ul>
  </div>
  <div class="offline" aria-hidden="true">
    ${shopDrawing}
    <p class="offline__mode">${icon("wifiOff", 16)}Modo local</p>
    <p class="offline__cloud">${icon("cloudCheck", 22)}<span><b>Todo al día</b>Quorvi sincroniza cuando vuelve la conexión.</span></p>
  </div>
</section>`;
