import { existsSync, readFileSync } from 'node:fs'
import type { JSONReport } from '@playwright/test/reporter'
import type { JsonTestResults } from 'vitest/node'

/** Adds up the tests in the reports of both runners; a run that left no report is one failure. */
export function countTests(nodeReport: string, browserReport: string): string {
  const counts = [countNodeTests(nodeReport), countBrowserTests(browserReport)]
  const sum = (kind: keyof TestCounts) => counts.reduce((total, count) => total + count[kind], 0)
  const skipped = sum('skipped')
  return `${sum('passed')} passed, ${sum('failed')} failed${skipped ? `, ${skipped} skipped` : ''}`
}

interface TestCounts {
  readonly passed: number
  readonly failed: number
  readonly skipped: number
}

const BROKEN_RUN: TestCounts = { passed: 0, failed: 1, skipped: 0 }

function countNodeTests(reportFile: string): TestCounts {
  if (!existsSync(reportFile)) return BROKEN_RUN
  const report: JsonTestResults = JSON.parse(readFileSync(reportFile, 'utf8'))
  // A file that can't be loaded fails without a failed test.
  const brokenFiles = report.testResults.filter(
    ({ status, assertionResults }) =>
      status === 'failed' && !assertionResults.some((test) => test.status === 'failed'),
  )
  return {
    passed: report.numPassedTests,
    failed: report.numFailedTests + brokenFiles.length,
    skipped: report.numPendingTests + report.numTodoTests,
  }
}

function countBrowserTests(reportFile: string): TestCounts {
  if (!existsSync(reportFile)) return BROKEN_RUN
  const { stats, errors }: JSONReport = JSON.parse(readFileSync(reportFile, 'utf8'))
  return {
    passed: stats.expected,
    failed: stats.unexpected + stats.flaky + errors.length,
    skipped: stats.skipped,
  }
}
