package com.corvane.runtimeconfig

import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import org.json.JSONObject

/** Tells the application which server it belongs to and which version is installed. */
class RuntimeConfigModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("RuntimeConfigModule")

    Constant("values") { readValues() }
  }

  private fun readValues(): Map<String, Any?> {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val built = JSONObject(context.assets.open("runtime-config.json").bufferedReader().use { it.readText() })
    val installed = context.packageManager.getPackageInfo(context.packageName, 0)
    @Suppress("DEPRECATION") // Its successor needs Android 9.
    val versionCode = installed.versionCode
    return built.keys().asSequence().associateWith { built.get(it) } + mapOf(
      "appVersion" to installed.versionName,
      "versionCode" to versionCode,
      "applicationId" to context.packageName
    )
  }
}
