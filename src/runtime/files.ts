import type { FileInfo } from '../backend/files'
import { unlessGivenUp } from '../backend/stage'
import { choosePictures } from '../ui/pictures/choosePictures'
import type { FormField } from './metadata'

/**
 * Adds pictures from the album or the camera to a field. The form is locked meanwhile, so that it can't be submitted
 * without the pictures: the phone still resizes them after the choice.
 */
export function addImage(field: FormField): Promise<void> {
  return field.ctrl.whileSending(chooseAndUpload(field))
}

async function chooseAndUpload(field: FormField): Promise<void> {
  const { app } = field.ctrl
  const isGroup = field.info.editor === 'filelist'
  const paths = await choosePictures(app, isGroup ? undefined : 1)
  if (!paths.length || field.ctrl.isOver) return

  const upload = app.files.uploadFile(paths, isGroup ? String(field.value ?? '') : undefined)
  const stored = await unlessGivenUp(app.stage, upload, '正在上传', '已取消上传')
  if (stored && isGroup) field.addFiles(stored)
  else if (stored) field.value = stored[0]?.fileurl
  // A failed or cancelled upload may still reach the group, which is submitted with the record. So the user must see it.
  else void upload.then(() => field.onFieldValueChange())
}

/** Opens a file. A single picture that the user can edit opens in a preview that can replace it. */
export async function openImage(field: FormField, file: FileInfo): Promise<void> {
  const { ctrl, info, value } = field
  if (field.isReadonly || info.editor === 'filelist') return ctrl.app.files.openFile(file, () => !ctrl.isOver)
  const chosen = await ctrl.app.stage.modal('ImagePreview', { fileurl: value })
  if (chosen?.fileurl) field.value = chosen.fileurl
}

export async function removeImage(field: FormField, file: FileInfo): Promise<void> {
  if (await field.ctrl.app.files.removeFile(file)) field.dropFile(file)
  // If only the response was lost, the file is gone, and a second try would be refused.
  else void field.onFieldValueChange()
}

/** Returns whether the user can add a file. A field for a single picture must be empty first. */
export function canAddFile({ info, value, isReadonly }: FormField): boolean {
  return !isReadonly && (info.editor === 'filelist' || !value)
}
