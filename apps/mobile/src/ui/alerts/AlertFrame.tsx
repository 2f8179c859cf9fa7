import { StyleSheet, View } from 'react-native'
import { type AlertButton, isCancel, isLongChoice, type OpenAlert } from '../../platform/alertQueue'
import { AppText } from '../AppText'
import { DialogButton, type DialogButtonProps } from '../dialogs/DialogButton'
import { DialogFrame, type DialogFrameProps } from '../dialogs/DialogFrame'
import { Colors, Spacing } from '../tokens'

interface AlertFrameProps extends Pick<DialogFrameProps, 'role'> {
  readonly alert: OpenAlert
  readonly messageId?: string | undefined
}

/** An alert as our own dialogs look. */
export function AlertFrame({ alert, role, messageId }: AlertFrameProps) {
  const { title, message, buttons, givesWay } = alert
  const isList = isLongChoice(alert)
  const choices = isList ? buttons.filter((button) => !isCancel(button)) : []
  const answers = isList ? buttons.filter(isCancel) : buttons
  return (
    <DialogFrame
      role={role}
      testID="alert"
      title={title}
      onDismiss={alert.dismiss}
      givesWay={givesWay}
      hasCloseButton={answers.length === 0}
      actions={answers.length > 0 && <Answers alert={alert} buttons={answers} />}
    >
      {message && (
        <AppText role="body" nativeID={messageId} style={styles.message}>
          {message}
        </AppText>
      )}
      {choices.length > 0 && (
        <View style={[styles.stack, message !== undefined && styles.belowMessage]}>
          {choices.map((button, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two of them may have the same name
            <Answer key={index} alert={alert} button={button} rank="choice" />
          ))}
        </View>
      )}
    </DialogFrame>
  )
}

interface AnswersProps {
  readonly alert: OpenAlert
  readonly buttons: readonly AlertButton[]
}

/** Two stand side by side, the main one at the right. Three stand below each other, the main one on top. */
function Answers({ alert, buttons }: AnswersProps) {
  const isPair = buttons.length === 2
  const main = buttons.at(-1)
  const drawn = buttons.map((button) => (
    <Answer
      key={button.text}
      alert={alert}
      button={button}
      rank={button === main ? 'main' : 'choice'}
      style={isPair && (button === main ? styles.wide : styles.narrow)}
    />
  ))
  return <View style={isPair ? styles.pair : styles.stack}>{isPair ? drawn : drawn.reverse()}</View>
}

interface AnswerProps extends Pick<DialogButtonProps, 'rank' | 'style'> {
  readonly alert: OpenAlert
  readonly button: AlertButton
}

function Answer({ alert, button, rank, style }: AnswerProps) {
  return (
    <DialogButton
      label={button.text}
      rank={isCancel(button) ? 'cancel' : rank}
      isDestructive={button.style === 'destructive'}
      isChosen={button.isChosen}
      onPress={() => alert.answer(button)}
      style={style}
    />
  )
}

const styles = StyleSheet.create({
  message: { color: Colors.text.secondary },
  belowMessage: { marginTop: Spacing.md },
  pair: { flex: 1, flexDirection: 'row', gap: Spacing.sm },
  stack: { flex: 1, gap: Spacing.sm },
  narrow: { flex: 1 },
  wide: { flex: 2 },
})
