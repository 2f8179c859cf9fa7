/** Pictures of clothes, drawn in the colours of the goods. */

import sharp from 'sharp'

/**
 * CUTS is a Record over these names, so a new garment doesn't compile until it has a half and
 * seams there.
 */
export type Garment =
  'dress' | 'skirt' | 'tee' | 'shirt' | 'sweater' | 'coat' | 'trousers' | 'bag' | 'socks'

export interface PictureOrder {
  readonly garment: Garment
  /** The first one is worn; the others hang beside it as samples. */
  readonly hexCodes: readonly string[]
  readonly pattern: Pattern
}

export type Pattern = 'plain' | 'stripes' | 'checks' | 'dots'

/** Gives everything its picture, as a JPEG. */
export async function drawPictures<Ordered extends { readonly picture: PictureOrder }>(
  ordered: readonly Ordered[],
): Promise<readonly (Ordered & { readonly bytes: Buffer })[]> {
  // The server reads no SVG, since it takes pictures from strangers. These are our own.
  const operation = ['VipsForeignLoadSvgBuffer']
  // The block list of sharp holds for the whole process, not for one picture, so it is lifted once
  // around the whole batch.
  sharp.unblock({ operation })
  try {
    return await Promise.all(
      ordered.map(async (each) => {
        // It has to be a Buffer: sharp takes a string for the path of a file.
        const svg = Buffer.from(drawSvg(each.picture))
        return { ...each, bytes: await sharp(svg).jpeg({ quality: 85 }).toBuffer() }
      }),
    )
  } finally {
    // Runs after a failure as well; otherwise SVG would stay readable for the rest of the process.
    sharp.block({ operation })
  }
}

/** Each garment's left half, in a field 300 wide and 400 high, and the lines that are sewn on it. */
const CUTS: Readonly<Record<Garment, { readonly half: string; readonly seams: string }>> = {
  dress: {
    half: 'M151 106Q130 104 122 62L108 64Q112 112 90 134Q104 168 98 192L48 344Q96 364 151 364Z',
    seams: 'M98 192Q150 202 202 192M112 206L92 350M150 200V364M188 206L208 350',
  },
  skirt: {
    half: 'M151 92H102L98 114L50 326Q100 346 151 346Z',
    seams: 'M98 114H202M118 114L92 338M140 114L132 345M160 114L168 345M182 114L208 338',
  },
  tee: {
    half: 'M151 106Q124 104 116 82L84 92Q62 102 36 160L70 178L90 150V316H151Z',
    seams: 'M116 82Q124 114 150 114Q176 114 184 82M90 150L88 118M210 150L212 118M90 306H210',
  },
  shirt: {
    half: 'M151 112L122 76L88 88Q66 98 60 132L36 290L64 296L90 166V326H151Z',
    seams:
      'M122 76L134 116L150 104L166 116L178 76M150 104V326M158 140h1M158 180h1M158 220h1M158 260h1M158 300h1',
  },
  sweater: {
    half: 'M151 98Q126 98 118 80L86 92Q60 104 54 142L34 286L66 294L90 176V318H151Z',
    seams:
      'M118 80Q126 110 150 110Q174 110 182 80M90 300H210M37 270L69 278M263 270L231 278M120 300v18M135 300v18M165 300v18M180 300v18',
  },
  coat: {
    half: 'M151 150L124 66L88 80Q62 92 56 132L36 296L68 302L88 176L80 366H151Z',
    seams: 'M124 66L114 112L150 172L186 112L176 66M150 172V366M86 236H214M164 200h2M164 270h2',
  },
  trousers: {
    half: 'M151 60H104L94 200L82 360H136L151 152Z',
    seams: 'M103 78H197M150 60V152M122 80L108 358M178 80L192 358M106 84Q122 108 100 118',
  },
  bag: {
    half: 'M151 158H84L66 326Q66 336 78 336H151Z',
    seams: 'M112 176V120Q112 78 150 78Q188 78 188 120V176M76 232H224',
  },
  socks: {
    half: 'M84 92H134V226Q134 256 108 284L80 316Q56 338 42 318Q32 300 54 280Q84 252 84 226Z',
    seams: 'M84 112H134M166 112H216M54 280Q70 292 80 316M246 280Q230 292 220 316',
  },
}

/**
 * Each tile is 20 by 20 and repeats. The strokes name no colour, because the surrounding pattern
 * element sets it to the thread. A stripe centred at 5 and 4 wide covers 3 to 7 of every 20.
 */
const PATTERN_TILES: Readonly<Record<Pattern, string>> = {
  plain: '',
  stripes: '<path d="M0 5H20" stroke-width="4"/>',
  checks: '<path d="M0 10H20M10 0V20" stroke-width="5"/>',
  dots: '<circle cx="10" cy="10" r="3" stroke-width="2"/>',
}

function drawSvg({ garment, hexCodes, pattern }: PictureOrder): string {
  const { half, seams } = CUTS[garment]
  const [color = '#888888'] = hexCodes
  // The matrix turns x into 300 - x. Halves that reach 151 come back from 149, so the two overlap
  // by 2 and no gap shows in the middle. The socks end at 134 and come back from 166, which makes
  // a pair.
  const halves = `<path d="${half}"/><path d="${half}" transform="matrix(-1 0 0 1 300 0)"/>`
  const samples = hexCodes.map(
    (hexCode, place) => `<circle cx="${26 + place * 24}" cy="26" r="9" fill="${hexCode}"/>`,
  )
  // White on white needs a darker thread.
  const thread = isLight(color) ? '#7a6f66' : '#ffffff'
  // Later shapes cover earlier ones: wall, shadow on the floor, then colour, print and folds cut
  // to the garment by the mask, and seams on top. The field of 300 by 400 is scaled by 1.6 to 480
  // by 640.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="640" viewBox="0 0 300 400">
    <defs>
      <linearGradient id="wall" x2="0" y2="1">
        <stop stop-color="#efebe4"/><stop offset="1" stop-color="#d9d2c7"/>
      </linearGradient>
      <linearGradient id="fold">
        <stop stop-opacity=".22"/><stop offset=".45" stop-opacity="0"/><stop offset="1" stop-opacity=".14"/>
      </linearGradient>
      <pattern id="print" width="20" height="20" patternUnits="userSpaceOnUse"
        fill="none" stroke="${thread}" stroke-opacity=".45">${PATTERN_TILES[pattern]}</pattern>
      <mask id="cut" fill="#ffffff">${halves}</mask>
    </defs>
    <rect width="300" height="400" fill="url(#wall)"/>
    <ellipse cx="150" cy="374" rx="96" ry="9" fill-opacity=".12"/>
    <g mask="url(#cut)">
      <rect width="300" height="400" fill="${color}"/>
      <rect width="300" height="400" fill="url(#print)"/>
      <rect x="30" width="240" height="400" fill="url(#fold)"/>
    </g>
    <path d="${seams}" fill="none" stroke="${thread}" stroke-opacity=".7" stroke-width="1.6"
      stroke-linecap="round"/>
    <g stroke="#ffffff" stroke-width="2">${samples.join('')}</g>
  </svg>`
}

/**
 * Light means a sum of the three channels above 540, an average above 180: #ffffff gives 765 and
 * gets the dark thread, #888888 gives 408 and gets the white one.
 */
function isLight(hexCode: string): boolean {
  // Expects # and six digits. A shorter code makes a part NaN, which the defaults don't catch, and
  // the comparison is then false.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((place) =>
    Number.parseInt(hexCode.slice(place, place + 2), 16),
  )
  return red + green + blue > 540
}
