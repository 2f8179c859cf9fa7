import { errorCode, reportFailure } from '../apps/server/src/startFailure'
import { PRINTER_MODELS, type PrinterModelName } from './virtualPrinter/models'
import { startVirtualPrinter } from './virtualPrinter/printer'

/** The ports that printers have, which the application accepts. */
const PRINTERS: readonly (readonly [port: number, model: PrinterModelName])[] = [
  [9100, '58mm'],
  [9101, '80mm'],
  [9102, 'dot-matrix'],
]

for (const [port, model] of PRINTERS) {
  try {
    await startVirtualPrinter(model, port)
  } catch (error) {
    const isTaken = errorCode(error) === 'EADDRINUSE'
    if (isTaken) console.error(`Port ${port} is taken, perhaps by printers that run already.`)
    else reportFailure(error)
    process.exit(1)
  }
  const { columns } = PRINTER_MODELS[model]
  console.log(`${model}, ${columns} columns: see what it prints at http://127.0.0.1:${port}`)
}
console.log('In the application, choose one under 打印机设置 by its address 127.0.0.1 and port.')
