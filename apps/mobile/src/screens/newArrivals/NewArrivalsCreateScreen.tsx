/*
 * Loads what the form starts from, lets the user fill it in, and creates, updates or deletes a
 * post. The outer screen waits for the query and only then mounts the form, because the reducer
 * takes its starting state once. From there each edit is a dispatched action, and pictures are
 * uploaded as soon as they are picked, so the state holds references rather than local files.
 * Saving and deleting share one path: do the work, invalidate the new-arrivals queries, then leave
 * the screen.
 */
import {
  type MediaReference,
  mediaAssetToReference,
  NEW_ARRIVAL_CATEGORIES,
  NEW_ARRIVAL_MARKETPLACES,
  type NewArrivalPost,
} from '@corvane/shared/records'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useReducer, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ImageService } from '../../media/imageService'
import { promptPickProductImageUris } from '../../media/pickImage'
import { createImagePickSession } from '../../media/pickSession'
import { keyValue } from '../../platform/keyValue'
import { ImageSection } from '../../products/ImageSection'
import { attempt } from '../../services/errors/attempt'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ChoiceRow } from '../../ui/choices/ChoiceRow'
import { DetailFooter } from '../../ui/detail/DetailFooter'
import { LoadFailedView } from '../../ui/LoadFailedView'
import { LoadingView } from '../../ui/LoadingView'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { FormField } from '../settings/FormField'
import { PlainDangerButton } from '../settings/PlainDangerButton'
import { SettingsCard } from '../settings/SettingsCard'
import { formPageStyle } from '../settings/settingsRowStyles'
import { useOnlineOnly } from '../settings/useOnlineOnly'
import { OptionDialog } from './OptionDialog'
import { keepPostDefaults, readPostDefaults } from './postDefaults'
import {
  buildPersistedDefaults,
  buildSubmitDraft,
  initialNewArrivalsFormState,
  isValid,
  MAX_IMAGES,
  type NewArrivalsFormState,
  newArrivalsFormReducer,
  validationErrors,
} from './postForm'
import { postsApi } from './postsApi'
import { newArrivalsQueryKeys } from './queryKeys'

type FormState = NewArrivalsFormState<MediaReference>

/** Writes a new post, or changes one of the user's. */
export function NewArrivalsCreateScreen() {
  const postId = useRouteParams('NewArrivalsCreate')?.postId
  const { userId } = useAppSession()
  // The key holds user and post, so a form for one post never starts from the data of another.
  const start = useQuery({
    queryKey: [...newArrivalsQueryKeys.all, 'form', userId, postId],
    // The result is an object even for a new post, where post is undefined, so the check for
    // missing data below means only that loading isn't done. The defaults are read for an edit as
    // well but go unused there.
    queryFn: async () => ({
      post: postId === undefined ? undefined : await postsApi.getPost(postId),
      defaults: await readPostDefaults(keyValue, userId),
    }),
    // A form that is being filled in must not begin anew.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  if (start.isError) return <LoadFailedView needsNetwork onRetry={() => void start.refetch()} />
  if (!start.data) return <LoadingView />
  // An existing post fills the form by itself; the kept defaults only prefill a new one.
  const { post, defaults } = start.data
  return (
    <PostForm post={post} start={post ? hydrate(post) : initialNewArrivalsFormState(defaults)} />
  )
}

/**
 * A defined post means editing. It decides between update and create, the label of the main button
 * and whether deletion is offered.
 */
interface PostFormProps {
  readonly post: NewArrivalPost | undefined
  readonly start: FormState
}

function PostForm({ post, start }: PostFormProps) {
  const navigation = useMainNavigation()
  const queries = useQueryClient()
  const { userId } = useAppSession()
  const { whenOnline } = useOnlineOnly()
  // The reducer reads start on the first render only, so a later change of that prop doesn't
  // overwrite what the user has typed.
  const [state, dispatch] = useReducer(newArrivalsFormReducer<MediaReference>, start)
  // Errors stay hidden until the first attempt to submit. After that they are worked out anew on
  // each render, so a message goes away once its field is valid.
  const [isChecked, setChecked] = useState(false)
  const [isBusy, setBusy] = useState(false)
  // The upload ends some time after the press, so its result is dispatched and not merged into a
  // list captured earlier. The reducer then works on the current state, and edits made meanwhile
  // are kept.
  const { isUploading, addPictures } = usePictures((files) =>
    dispatch({ type: 'addImages', files }),
  )
  const errors = isChecked ? validationErrors(state) : []
  // Shows one message per field, the first in the order of validationErrors.
  const errorOf = (field: string) => errors.find((error) => error.field === field)?.message

  // Runs a server change for submit and remove. The steps depend on their order: if work throws,
  // neither the invalidation nor leave is reached, so the form stays open with its contents.
  const finish = async (title: string, work: () => Promise<unknown>, leave: () => void) => {
    setBusy(true)
    await attempt(title, async () => {
      await work()
      // Marks the queries under this key prefix as stale and waits for the mounted ones to
      // refetch, so the user goes back only after that.
      await queries.invalidateQueries({ queryKey: newArrivalsQueryKeys.all })
      leave()
    })
    setBusy(false)
  }
  const submit = () => {
    // Comes before the validity check, since otherwise a refused submit would show no reason.
    setChecked(true)
    // An upload in progress blocks submitting, because its pictures aren't in the state yet and
    // the post would go out without them.
    if (!isValid(state) || isUploading) return
    // Also true when an edited post had an address and the field is now blank, which tells a
    // cleared address from one never given. A new post with only spaces in the field gives false:
    // the trimmed text is empty and there is no post.
    const withShopAddress = state.shopAddress.trim() !== '' || post?.shopAddress !== undefined
    const { images, ...draft } = buildSubmitDraft(state, withShopAddress)
    // The server gets asset ids in the order of the pictures, not the references the form works
    // with.
    const body = { ...draft, mediaAssetIds: images.map(({ assetId }) => assetId) }
    const defaults = buildPersistedDefaults(state, withShopAddress)
    const save = async () => {
      if (post) await postsApi.updatePost(post.id, body)
      else await postsApi.createPost(body)
      // Comes after the server call, so a post that was refused doesn't change the defaults for
      // the next one.
      await keepPostDefaults(keyValue, userId, defaults)
    }
    whenOnline(() => finish('发布失败', save, navigation.goBack))
  }
  // Takes the post as an argument because only an existing one can be deleted; the button for it
  // is drawn only then. The online check comes before the question.
  const remove = async ({ id }: NewArrivalPost) => {
    const isSure = await askIfSure({
      title: '删除这条新款？',
      message: '同行将不再看到它。',
      answer: '删除',
    })
    if (!isSure) return
    // The page of the post lies below this one.
    const leave = () => navigation.popTo('NewArrivalsFeed')
    await finish('删除失败', () => postsApi.removePost(id), leave)
  }
  return (
    <KeyboardSafeFormScreen
      contentContainerStyle={formPageStyle}
      footer={
        <DetailFooter
          primaryAction={{ label: post ? '保存' : '发布', loading: isBusy, onPress: submit }}
        />
      }
    >
      <SettingsCard>
        <View style={styles.pictures}>
          <ImageSection
            images={state.images}
            limit={MAX_IMAGES}
            uploading={isUploading}
            onAdd={() => whenOnline(() => addPictures(MAX_IMAGES - state.images.length))}
            onRemove={(image) =>
              dispatch({ type: 'removeImage', index: state.images.indexOf(image) })
            }
          />
          {errorOf('images') && (
            <AppText role="label" accessibilityLiveRegion="polite" style={styles.error}>
              {errorOf('images')}
            </AppText>
          )}
        </View>
        <FormField
          label="标题"
          maxLength={200}
          value={state.title}
          error={errorOf('title')}
          onChangeText={(value) => dispatch({ type: 'setTitle', value })}
        />
        {PICKERS.map(({ kind, label }) => (
          <View key={kind} style={styles.choice}>
            <ChoiceRow
              label={label}
              value={state[kind] ?? ''}
              placeholder="请选择"
              error={errorOf(kind)}
              onPress={() => dispatch({ type: 'openModal', kind })}
            />
          </View>
        ))}
        <FormField
          multiline
          label="描述"
          maxLength={500}
          value={state.description}
          onChangeText={(value) => dispatch({ type: 'setDescription', value })}
        />
        <FormField
          label="店铺地址"
          maxLength={200}
          value={state.shopAddress}
          onChangeText={(value) => dispatch({ type: 'setShopAddress', value })}
        />
      </SettingsCard>
      <AppText role="label" style={styles.note}>
        同行会看到店铺名称、地址和联系电话。
      </AppText>
      {post && (
        <PlainDangerButton
          label="删除新款"
          disabled={isBusy}
          onPress={() => whenOnline(() => remove(post))}
        />
      )}
      {PICKERS.filter(({ kind }) => kind === state.activeModal).map(
        ({ kind, label, options, action }) => (
          <OptionDialog
            key={kind}
            title={`选择${label}`}
            options={options}
            value={state[kind]}
            onChoose={(name) => dispatch({ type: action, name })}
            onDismiss={() => dispatch({ type: 'closeModal' })}
          />
        ),
      )}
    </KeyboardSafeFormScreen>
  )
}

/** Pictures go to the server at once: publishing then takes no longer than a text. */
function usePictures(onAdded: (images: readonly MediaReference[]) => void) {
  // The function itself is handed to useState, so one session is made on the first render and
  // reused for each later pick.
  const [session] = useState(createImagePickSession)
  const [isUploading, setUploading] = useState(false)
  // The caller passes the room that is left, MAX_IMAGES less the pictures already in the form, so
  // one pick can't go beyond the limit.
  const addPictures = async (most: number) => {
    const addresses = await promptPickProductImageUris(session, most)
    // Picking nothing ends here, before the upload state is ever shown.
    if (addresses.length === 0) return
    setUploading(true)
    // The whole pick is uploaded in one call and added in one action. If that call throws, onAdded
    // isn't reached and the form keeps the pictures it had.
    await attempt('图片上传失败', async () =>
      onAdded(await ImageService.compressAndUpload('new-arrival', addresses)),
    )
    setUploading(false)
  }
  return { isUploading, addPictures }
}

/**
 * Turns a loaded post into form state by sending it through the reducer, on top of an initial
 * state without defaults. A field the post lacks is therefore not filled from the user's kept
 * defaults.
 */
function hydrate({ mediaAssets, ...post }: NewArrivalPost): FormState {
  const payload = { ...post, images: mediaAssets.map(mediaAssetToReference) }
  return newArrivalsFormReducer(initialNewArrivalsFormState<MediaReference>(), {
    type: 'hydrateFromPost',
    payload,
  })
}

/**
 * One entry drives a whole picker. Its kind is at once the state field, the error field and the
 * name of the open dialog, and its action is the reducer action that stores the choice. The const
 * assertion keeps these as literal types, which the lookups and dispatches need to type-check.
 */
const PICKERS = [
  {
    kind: 'marketplace',
    label: '商贸城',
    options: NEW_ARRIVAL_MARKETPLACES,
    action: 'selectMarketplace',
  },
  {
    kind: 'category',
    label: '商品类型',
    options: NEW_ARRIVAL_CATEGORIES,
    action: 'selectCategory',
  },
] as const

const styles = StyleSheet.create({
  pictures: { gap: Spacing.sm, padding: Spacing.lg },
  choice: { paddingHorizontal: Spacing.lg },
  note: { color: Colors.text.secondary },
  error: { color: Colors.danger },
})
