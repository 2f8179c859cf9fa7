import { Share } from 'react-native'

/** What Android passes from one application to another has to fit in a megabyte. */
const LONGEST = 200_000

/** Hands a text to an application that the user chooses. Of a long one the end goes along. */
export async function shareText(name: string, text: string): Promise<void> {
  await Share.share({ title: name, message: text.slice(-LONGEST) })
}
